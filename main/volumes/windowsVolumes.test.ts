/*
 * Checks how drive letters, disks and network shares of a Windows are matched, from texts such as
 * PowerShell and `net use` print. Most cases read everything anew through `read` and question the
 * result. The last one keeps a single system over many looks, since the disks are remembered per
 * system and the test counts how often PowerShell is started.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { realSystem, setVolumeSystem } from './system.ts';
import { readWindowsVolumes } from './windowsVolumes.ts';

const CARD = '\\\\?\\Volume{5e2d7a10-0000-0000-0000-100000000000}\\';

/**
 * The volume without a letter has to be dropped, as no path can lead to it.
 */
const disks = JSON.stringify([
  { DriveLetter: null, UniqueId: '\\\\?\\Volume{00000000-aaaa-0000-0000-000000000000}\\' },
  { DriveLetter: 'C', UniqueId: '\\\\?\\Volume{11111111-0000-0000-0000-000000000000}\\' },
  { DriveLetter: 'E', UniqueId: CARD },
]);

/**
 * The row for `IPC$` has no letter, so it is not asked for by itself. Where `media 2024` ends is
 * clear only in the answer to `net use Y:`, where the name ends with its line.
 */
const english = {
  'net use': `New connections will be remembered.\r
\r
Status       Local     Remote                    Network\r
\r
-------------------------------------------------------------------------------\r
OK           Y:        \\\\nas\\media 2024          Microsoft Windows Network\r
Disconnected Z:        \\\\nas\\media               Microsoft Windows Network\r
OK                     \\\\nas\\IPC$                Microsoft Windows Network\r
The command completed successfully.\r
`,
  'net use Y:': 'Local name        Y:\r\nRemote name       \\\\nas\\media 2024\r\nResource type     Disk\r\n',
  'net use Z:': 'Local name        Z:\r\nRemote name       \\\\nas\\media\r\nResource type     Disk\r\n',
};

const japanese = {
  'net use': `新しい接続は記憶されます。\r
\r
ステータス  ローカル名 リモート名                ネットワーク\r
\r
-------------------------------------------------------------------------------\r
OK           Y:        \\\\nas\\media 2024          Microsoft Windows Network\r
切断         Z:        \\\\nas\\media               Microsoft Windows Network\r
コマンドは正常に終了しました。\r
`,
  'net use Y:':
    'ローカル名        Y:\r\nリモート名        \\\\nas\\media 2024\r\nリソースの種類    ディスク\r\n',
  'net use Z:': 'ローカル名        Z:\r\nリモート名        \\\\nas\\media\r\nリソースの種類    ディスク\r\n',
};

/** A Windows whose tools print the given texts; a command without one fails. */
const read = (printed: Record<string, string>) =>
  readWindowsVolumes({
    ...realSystem,
    // `net` is looked up with its arguments, as in `net use Y:`, and PowerShell by its name alone.
    // Each `read` passes a new system object, so disks remembered from an earlier case are not
    // used again.
    async run(tool, args) {
      const text = printed[tool === 'net' ? ['net', ...args].join(' ') : tool];
      if (text === undefined) throw new Error(`${tool} failed`);
      return text;
    },
  });

describe.each([
  ['English', english],
  ['Japanese', japanese],
])('on an %s Windows', (_language, netUse) => {
  // `Ernte\2024` begins with the letter of a mounted drive, but without a colon it names none. A
  // share's path is answered from its own text, in the letter case it was given.
  it.each([
    ['e:\\DCIM', CARD],
    ['Z:\\2024', 'unc:\\\\nas\\media'],
    ['Y:\\', 'unc:\\\\nas\\media 2024'],
    ['\\\\NAS\\media\\2024', 'unc:\\\\NAS\\media'],
    ['F:\\DCIM', null],
    ['Ernte\\2024', null],
  ])('identifies the volume of %s', async (folderPath, identity) => {
    expect((await read({ powershell: disks, ...netUse })).getVolumeUUID(folderPath)).toBe(identity);
  });

  // The identity of a disk has to match exactly, while that of a share is compared without regard
  // to letter case.
  it.each([
    [CARD, 'E:\\'],
    [CARD.toUpperCase(), null],
    ['unc:\\\\NAS\\Media', 'Z:\\'],
    ['unc:\\\\nas\\media 2024', 'Y:\\'],
    ['unc:\\\\nas\\other', null],
  ])('finds where %s is mounted', async (identity, mountPoint) => {
    expect((await read({ powershell: disks, ...netUse })).findMountPointByUUID(identity)).toBe(mountPoint);
  });
});

it('reads a single disk, which is printed without a list', async () => {
  const volumes = await read({ powershell: JSON.stringify({ DriveLetter: 'E', UniqueId: CARD }) });
  expect(volumes.getVolumeUUID('E:\\')).toBe(CARD);
});

// The message is not JSON, so parsing fails and the map of disks stays empty. The shares come from
// `net` and are not affected.
it('knows the shares when the disks cannot be listed, and invents nothing', async () => {
  const volumes = await read({ ...english, powershell: 'Get-Volume : Access denied' });
  expect(volumes.getVolumeUUID('Z:\\')).toBe('unc:\\\\nas\\media');
  expect(volumes.getVolumeUUID('E:\\')).toBeNull();
  expect(volumes.findMountPointByUUID(CARD)).toBeNull();
});

describe('PowerShell', () => {
  afterEach(() => {
    setVolumeSystem(realSystem);
    vi.useRealTimers();
  });

  it('is asked again only when other disks are mounted, or one was not identified', async () => {
    // Only the clock that measures the age of the last look is faked; other timers run as usual.
    // With 60 seconds between looks, that age is past the 10 seconds in which disks are reused
    // unconditionally.
    vi.useFakeTimers({ toFake: ['performance'] });
    const mounted = new Map([['C:\\', 1n]]);
    const run = vi.fn(async (tool: string) => (tool === 'powershell' ? disks : ''));
    const system = {
      ...realSystem,
      platform: 'win32' as const,
      run,
      access: async (drive: string) => {
        if (!mounted.has(drive)) throw new Error('ENOENT');
      },
      deviceOf: (drive: string) => mounted.get(drive) ?? 0n,
    };
    // `listMountedVolumes` takes the system set here, `readWindowsVolumes` the one passed to it,
    // so both must be the same.
    setVolumeSystem(system);
    const runsFor = async (looks: number) => {
      run.mockClear();
      for (let look = 0; look < looks; look++) {
        vi.advanceTimersByTime(60_000);
        await readWindowsVolumes(system);
      }
      return run.mock.calls.filter(([tool]) => tool === 'powershell').length;
    };
    expect(await runsFor(10)).toBe(1);
    // Another card takes the letter of the last one.
    mounted.set('E:\\', 2n);
    expect(await runsFor(5)).toBe(1);
    // The letter stays, but the device number turns `E:\ 2` into `E:\ 3`, so the lists differ and
    // the disks are read once more.
    mounted.set('E:\\', 3n);
    expect(await runsFor(5)).toBe(1);
    mounted.set('F:\\', 4n);
    // `F` is neither among the printed disks nor among the shares, so each of the five looks asks
    // again.
    expect(await runsFor(5)).toBe(5);
  });
});
