import { existsSync, mkdirSync, renameSync, rmdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { canTellSpelling, isWindows } from '../../common/testing/platforms.ts';
import { addPersistedFolder, updateFolderVolumeUUID } from '../store/index.ts';
import { foldersAsVolumes, setVolumeSystem, type VolumeSystem, volumeSystem } from '../volumes/index.ts';
import { beginRun } from './exportRun.ts';
import { saveExport, skipsAlready } from './saveExport.ts';
import { hostOn, out, withExportFolder } from './testing/exampleExports.ts';

withExportFolder();

/**
 * While the stick is in, its folder lies on a disk of its own. Once it is pulled, its path is an ordinary folder on the
 * small disk in memory in which Linux mounts disks.
 */
function linuxWithStick(): VolumeSystem {
  const real = volumeSystem();
  const isIn = (folder: string, name: string) => folder.split(path.sep).includes(name);
  const deviceOf = (folder: string) => {
    const isOnStick = isIn(folder, 'stick') && existsSync(out('stick', 'exports'));
    return real.deviceOf(folder) && (isOnStick ? 3n : isIn(folder, 'out') ? 2n : 1n);
  };
  return { ...real, platform: 'linux', deviceOf };
}

// The disk of a folder is found by its real path, which Wine's network shares can't tell.
it.skipIf(isWindows && !canTellSpelling).each([
  ['a Mac', () => foldersAsVolumes(out()), false],
  ['Linux', linuxWithStick, false],
  ['Linux, which may leave the folder', linuxWithStick, true],
])(
  'on %s, no export takes the place of a pulled disk, and they go on when it is back',
  async (_name, make, leavesFolder) => {
    const before = volumeSystem();
    setVolumeSystem(make());
    onTestFinished(() => setVolumeSystem(before));
    const destination = (name: string) => ({ runId: beginRun(), savePath: out('stick', 'exports', name) });
    const save = async (name: string, encode = () => {}) => {
      const saved = await saveExport(hostOn('linux'), destination(name), async () => {
        encode();
        return { ok: true, data: Buffer.from('picture') };
      });
      return saved.ok;
    };
    const pull = () => {
      renameSync(out('stick'), `${out()}-away`);
      if (leavesFolder) mkdirSync(out('stick'));
    };
    mkdirSync(out('stick', 'exports'), { recursive: true });
    expect(await save('a.jpg')).toBe(true);
    expect(await save('b.jpg', pull)).toBe(false);
    expect(await save('b.jpg')).toBe(false);
    await expect(skipsAlready(destination('b.jpg'))).rejects.toThrow('ENODEV');
    expect(existsSync(out('stick', 'exports'))).toBe(false);
    // Windows replaces no folder.
    if (existsSync(out('stick'))) rmdirSync(out('stick'));
    renameSync(`${out()}-away`, out('stick'));
    expect(await save('b.jpg')).toBe(true);
  },
);

it.each([
  ['is missing below its mount point', () => {}],
  [
    'is itself an empty mount point',
    (root: string) => {
      mkdirSync(root);
      utimesSync(root, 1, 1);
    },
  ],
])('nothing is exported into a library folder that %s', async (_how, leave) => {
  const root = out('share', 'photos');
  mkdirSync(root, { recursive: true });
  addPersistedFolder(root);
  rmSync(root, { recursive: true });
  leave(root);
  const savePath = path.join(root, 'May', 'a.jpg');
  const saved = await saveExport(hostOn('linux'), { runId: beginRun(), savePath }, async () => ({
    ok: true,
    data: Buffer.from('picture'),
  }));
  expect(saved).toMatchObject({ ok: false, error: expect.stringContaining('ENODEV') });
  expect(existsSync(path.dirname(savePath))).toBe(false);
});

it('a library folder that the user has deleted is made again, as its own volume is there', async () => {
  const before = volumeSystem();
  setVolumeSystem(foldersAsVolumes(out()));
  onTestFinished(() => setVolumeSystem(before));
  const root = out('disk', 'photos');
  mkdirSync(root, { recursive: true });
  writeFileSync(out('disk', '.volume-uuid'), 'AAAA-1');
  addPersistedFolder(root);
  updateFolderVolumeUUID(root, 'AAAA-1');
  rmSync(root, { recursive: true });
  const savePath = path.join(root, 'a.jpg');
  const saved = await saveExport(hostOn('darwin'), { runId: beginRun(), savePath }, async () => ({
    ok: true,
    data: Buffer.from('picture'),
  }));
  expect(saved.ok).toBe(true);
});
