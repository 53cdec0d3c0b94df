/*
 * Checks dragging files out and copying them, with Electron and the bridge mocked. The mocked
 * `listen` keeps each operation in a map, so that a test can call it as a page would; drags and
 * clipboard contents are noted in shared arrays. The files are real and lie in a temporary folder,
 * next to one path that does not exist. For Windows, a small program is written to where
 * PowerShell is looked for.
 */
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { Item } from 'electron';
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { isWindows } from '../../../common/testing/platforms.ts';
import { writeProgram } from '../../../common/testing/programs.ts';
import { makeTemporaryFolder } from '../../../common/testing/temporaryFolder.ts';
import { copyFiles } from './copyFiles.ts';
import { FALLBACK_ICON } from './fallbackIcon.ts';
import { registerDragIPC } from './index.ts';

/**
 * Mocks are set up before the imports run, so what they use has to be hoisted with them.
 */
const { operations, drags, copied } = vi.hoisted(() => ({
  operations: new Map<string, (...given: unknown[]) => unknown>(),
  drags: [] as Item[],
  copied: [] as Record<string, Blob>[],
}));

vi.mock('electron', () => ({
  nativeImage: {
    createFromDataURL: (address: string) => address,
    // Any bytes that contain "PNG" pass for a picture; all others give an empty image.
    createFromBuffer: (bytes: Buffer) => ({ bytes, isEmpty: () => !bytes.includes('PNG') }),
  },
  webContents: {
    fromId: (id: number) => (id === 7 ? { startDrag: (item: Item) => drags.push(item) } : undefined),
  },
  ClipboardItem: class {
    constructor(formats: Record<string, Blob>) {
      // The formats become the item's own properties, so that a test can list them with
      // Object.entries.
      Object.assign(this, formats);
    }
  },
  clipboard: {
    // Emptied in place, because the tests hold the same array.
    clear: () => void copied.splice(0),
    write: async (items: Record<string, Blob>[]) => void copied.push(...items),
  },
}));
vi.mock('../../../bridge/main/index.ts', () => ({
  handle: () => {},
  listen: (name: string, react: () => void) => operations.set(name, react),
}));

const folder = makeTemporaryFolder();
const inFolder = (name: string) => path.join(folder, name);
/**
 * Windows allows no angle brackets in names. The ampersand and the curved apostrophe are tried
 * everywhere.
 */
const first = inFolder(isWindows ? "Tom & Ann's ’24.jpg" : "Tom & <Ann>'s ’24.jpg");
const third = inFolder('東京 能.nef');
const files = [first, inFolder('missing.jpg'), third];

beforeAll(() => {
  for (const file of [first, third]) writeFileSync(file, '');
  registerDragIPC();
});
beforeEach(() => drags.splice(0));

describe('dragging files out', () => {
  const drag = (...sent: unknown[]) => operations.get('startDrag')?.({ id: 7 }, ...sent);
  const png = Buffer.from('\x89PNG picture');

  it('takes the files that exist, with the picture that the window drew', () => {
    drag(files, `data:image/png;base64,${png.toString('base64')}`);
    // The missing file is left out, and the first that exists also stands as `file`.
    expect(drags).toMatchObject([{ file: first, files: [first, third], icon: { bytes: png } }]);
  });

  it.each([undefined, '', 'data:image/jpeg;base64,/9j/4AAQ'])('shows our own picture for %j', (dragImage) => {
    drag(files, dragImage);
    expect(drags).toMatchObject([{ icon: FALLBACK_ICON }]);
  });

  it('does not start without a file', () => {
    drag([inFolder('missing.jpg')]);
    expect(drags).toEqual([]);
  });
});

describe('copying files', () => {
  // The names need escaping, and Windows forbids such names.
  it.skipIf(isWindows)('lists them on macOS', async () => {
    expect(await copyFiles('darwin', files)).toEqual({ ok: true, count: 2 });
    // With the defaults, an empty clipboard fails at the expectations below and not while it is
    // taken apart.
    const [[format, list] = []] = copied.flatMap((item) => Object.entries(item));
    expect(format).toContain('"NSFilenamesPboardType"');
    expect(await list?.text()).toBe(`<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<array>
  <string>${folder}/Tom &amp; &lt;Ann&gt;'s ’24.jpg</string>
  <string>${third}</string>
</array>
</plist>`);
  });

  it('hands them to the PowerShell of Windows, apart from the script', async () => {
    vi.stubEnv('SystemRoot', inFolder('Windows'));
    // Joined with backslashes as on Windows. Elsewhere they are ordinary characters, and all from
    // "Windows" on is a single file name.
    const powershell = `${inFolder('Windows')}\\System32\\WindowsPowerShell\\v1.0\\powershell.exe`;
    // The program is not written yet. The failed start comes back as an outcome and does not
    // reject.
    expect(await copyFiles('win32', files)).toMatchObject({
      ok: false,
      error: expect.stringContaining('ENOENT'),
    });

    const busy = inFolder('busy');
    // The program notes when it started, then waits until its input ends. Only after that does it
    // look for the busy file, so one that is already waiting can still be made to fail.
    writeProgram(
      powershell,
      `const { existsSync, readFileSync, writeFileSync } = require('node:fs');
      const startedAt = Date.now();
      writeFileSync(${JSON.stringify(inFolder('started'))}, '');
      const lines = readFileSync(0, 'latin1');
      if (existsSync(${JSON.stringify(busy)})) {
        console.error('The clipboard is in use');
        process.exit(1);
      }
      writeFileSync(
        ${JSON.stringify(inFolder('given.json'))},
        JSON.stringify({ startedAt, lines, args: process.argv.slice(2) }),
      );`,
    );
    expect(await copyFiles('win32', files)).toEqual({ ok: true, count: 2 });
    const { lines, args } = JSON.parse(readFileSync(inFolder('given.json'), 'utf8'));
    // The script is an argument, but no path may be in it: the paths arrive through the input.
    expect(args).toEqual(['-NoProfile', '-STA', '-Command', expect.not.stringContaining(folder)]);
    const paths = lines.trim().split('\n');
    // Each line is one path, written as the numbers of its UTF-16 units: "97 46 110 101 102" reads
    // as "a.nef". So names in any script pass as plain digits.
    expect(paths.map((line: string) => String.fromCharCode(...line.split(' ').map(Number)))).toEqual([
      first,
      third,
    ]);

    // For the next files, a PowerShell is waiting.
    rmSync(inFolder('started'));
    // The mark was deleted and no copy was asked for since, so its return means that a program
    // started ahead of need.
    await vi.waitUntil(() => existsSync(inFolder('started')), 30_000);
    const copiedAt = Date.now();
    expect(await copyFiles('win32', [third])).toEqual({ ok: true, count: 1 });
    // The program that took this file had started before the copy began, so it was the waiting
    // one.
    expect(JSON.parse(readFileSync(inFolder('given.json'), 'utf8')).startedAt).toBeLessThanOrEqual(copiedAt);

    writeFileSync(busy, '');
    // What the program writes to its error output becomes the error of the outcome.
    expect(await copyFiles('win32', files)).toEqual({ ok: false, error: 'The clipboard is in use' });
    vi.unstubAllEnvs();
  });

  it('says why it copies nothing', async () => {
    // These files exist, so the platform decides. Below, the platform is supported but no file is
    // left.
    expect(await copyFiles('linux', files)).toEqual({ ok: false, error: 'unsupported platform' });
    expect(await copyFiles('darwin', [inFolder('missing.jpg')])).toEqual({
      ok: false,
      error: 'no accessible files',
    });
  });
});
