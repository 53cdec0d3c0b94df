// A folder of large photos on a slow disk, such as a share over Wi-Fi, while their thumbnails are made.
import { execFile } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { promisify } from 'node:util';
import { memoize } from 'es-toolkit';
import sharp from 'sharp';
import { addPage, openChannels } from '../bridge/main/index.ts';
import { rawAround } from '../common/testing/rawAround.ts';
import { registerThumbnailIPC } from '../main/pictures/index.ts';
import { addPersistedFolder, closeLibrary, openLibrary } from '../main/store/index.ts';
import { THREADS } from '../main/threads.ts';
import { setUserDataFolder } from '../main/userDataFolder.ts';
import { pathExists } from '../main/volumes/index.ts';
import { type Figures, secondsOf } from './figure.ts';

/** How many photos there are, and how much is read of each: a whole JPEG, or the preview of a RAW file. */
const FOLDERS = {
  jpg: { count: 16, bytes: 25_000_000 },
  raf: { count: 50, bytes: 3_000_000 },
};
type Kind = keyof typeof FOLDERS;
/** The photo is opened while thumbnails have been made for so long. */
const OPENED_AFTER_MS = 10_000;

interface Times {
  /** Until all thumbnails are there. */
  thumbnails: number;
  /** Until the photo that the user has opened can be shown. */
  photo: number;
  /** As long as the disk takes for one photo, when nobody else asks it. */
  reading: number;
  /** The longest that the disk took to say whether the folder is there. */
  answer: number;
}

/** Measured once for all figures, in a process of its own, since the disk is played there. */
const timeSlowDisk = memoize(async (kind: Kind): Promise<Times> => {
  const env = { ...process.env, UV_THREADPOOL_SIZE: String(THREADS) };
  const slowFolder = import.meta.resolve('./slowFolder.ts');
  const run = ['--import', slowFolder, import.meta.filename, kind];
  const { stdout } = await promisify(execFile)(process.execPath, run, { env });
  return JSON.parse(stdout);
});

export const figures = {
  slowDiskThumbnails: {
    name: `Thumbnails of ${FOLDERS.jpg.count} photos on a slow disk`,
    against: 'reading them',
    atMost: 1.1,
    async measure() {
      const { thumbnails, reading } = await timeSlowDisk('jpg');
      return { value: thumbnails, reference: (FOLDERS.jpg.count + 1) * reading };
    },
  },
  slowDiskPhoto: {
    name: 'Open a photo on that disk meanwhile',
    against: 'reading it',
    atMost: 2,
    async measure() {
      const { photo, reading } = await timeSlowDisk('jpg');
      return { value: photo, reference: reading };
    },
  },
  slowDiskRawPhoto: {
    name: 'Open a RAW file on that disk meanwhile',
    atMost: 2,
    async measure() {
      const { photo } = await timeSlowDisk('raf');
      return { value: photo };
    },
  },
  slowDiskAnswer: {
    name: 'Ask that disk meanwhile whether it is there',
    atMost: 1,
    async measure() {
      const { answer } = await timeSlowDisk('jpg');
      return { value: answer };
    },
  },
} satisfies Figures;

async function measureSlowDisk(userData: string, kind: Kind): Promise<Times> {
  const folder = path.join(userData, 'share');
  mkdirSync(folder);
  const original = path.join(userData, 'photo');
  const { count, bytes } = FOLDERS[kind];
  const picture = sharp({ create: { width: 6000, height: 4000, channels: 3, background: 'teal' } });
  const jpeg = Buffer.alloc(bytes);
  (await picture.jpeg().toBuffer()).copy(jpeg);
  writeFileSync(original, kind === 'raf' ? rawAround(jpeg) : jpeg);
  const photos = Array.from({ length: count + 1 }, (_, number) => path.join(folder, `${number}.${kind}`));
  for (const photo of photos) symlinkSync(original, photo);
  const [opened = '', ...others] = photos;

  setUserDataFolder(userData);
  openLibrary();
  addPersistedFolder(folder);
  const { slowDown } = await import('./slowFolder.ts');
  slowDown(folder);
  const reading = await secondsOf(() => readFile(opened));

  const operations = new Map<string, (...args: never[]) => unknown>();
  const note = (channel: string, run: (...args: never[]) => unknown) => void operations.set(channel, run);
  registerThumbnailIPC();
  openChannels({ handle: note, on: note }, () => true);
  const ask = (channel: string, sent: unknown) =>
    Reflect.apply(operations.get(channel) ?? note, null, [
      { sender: { id: 1 }, senderFrame: { url: '', parent: null } },
      sent,
    ]);
  const missing = new Set(others);
  const made = Promise.withResolvers<void>();
  const send = (channel: string, report: unknown) => {
    if (channel !== 'thumbnail-generated') return;
    const { filePath, success } = report as { filePath: string; success: boolean };
    if (success) missing.delete(filePath);
    if (missing.size === 0) made.resolve();
  };
  addPage({ id: 1, kind: 'main', isDestroyed: () => false, send });

  let answer = 0;
  const askWhetherThere = async () => {
    while (missing.size > 0) {
      answer = Math.max(answer, await secondsOf(() => pathExists(folder, 60_000)));
      await setTimeout(500);
    }
  };
  const open = async () => {
    await setTimeout(OPENED_AFTER_MS);
    return secondsOf(() => ask('prepare-preview', opened));
  };
  const start = performance.now();
  ask('batch-generate-thumbnails', others);
  const [photo] = await Promise.all([open(), askWhetherThere(), made.promise]);
  return { thumbnails: (performance.now() - start) / 1000, photo, reading, answer };
}

if (import.meta.main) {
  const userData = mkdtempSync(path.join(tmpdir(), 'kivoma-bench-'));
  console.log(JSON.stringify(await measureSlowDisk(userData, process.argv[2] === 'raf' ? 'raf' : 'jpg')));
  closeLibrary();
  rmSync(userData, { recursive: true, maxRetries: 3 });
  process.exit();
}
