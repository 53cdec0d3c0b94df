// A folder of large photos on a slow disk, such as a share over Wi-Fi, while their thumbnails are made.
import { execFile } from 'node:child_process';
import fs, { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { promisify } from 'node:util';
import sharp from 'sharp';
import { addPage, openChannels } from '../bridge/main/index.ts';
import { registerThumbnailIPC } from '../main/pictures/index.ts';
import { addPersistedFolder, closeCache, initCache } from '../main/store/index.ts';
import { THREADS } from '../main/threads.ts';
import { setUserDataFolder } from '../main/userDataFolder.ts';
import { pathExists } from '../main/volumes/index.ts';
import { type Figures, secondsOf } from './figure.ts';

const PHOTOS = 16;
const PHOTO_BYTES = 25_000_000;
const BYTES_PER_SECOND = 6_000_000;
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

let times: Promise<Times> | undefined;

/** Measured once for all figures, in a process of its own, since the disk is played there. */
function timeSlowDisk(): Promise<Times> {
  const env = { ...process.env, UV_THREADPOOL_SIZE: String(THREADS) };
  times ??= promisify(execFile)(process.execPath, [import.meta.filename], { env }).then(({ stdout }) =>
    JSON.parse(stdout),
  );
  return times;
}

export const figures = {
  slowDiskThumbnails: {
    name: `Thumbnails of ${PHOTOS} photos on a slow disk`,
    against: 'reading them',
    atMost: 1.1,
    async measure() {
      const { thumbnails, reading } = await timeSlowDisk();
      return { value: thumbnails, reference: (PHOTOS + 1) * reading };
    },
  },
  slowDiskPhoto: {
    name: 'Open a photo on that disk meanwhile',
    against: 'reading it',
    atMost: 2,
    async measure() {
      const { photo, reading } = await timeSlowDisk();
      return { value: photo, reference: reading };
    },
  },
  slowDiskAnswer: {
    name: 'Ask that disk meanwhile whether it is there',
    atMost: 1,
    async measure() {
      const { answer } = await timeSlowDisk();
      return { value: answer };
    },
  },
} satisfies Figures;

/** Has all reads of whole photos share the time of one slow disk, in which they take turns. */
function slowDown(folder: string): void {
  const { open, readFile, stat } = fs.promises;
  const turnBytes = 2 ** 16;
  let busyUntil = 0;
  const transfer = async (bytes: number) => {
    for (let left = bytes; left > 0; left -= turnBytes) {
      const now = performance.now();
      // A timer may come late, which no disk would wait for.
      busyUntil = Math.max(busyUntil, now - 20) + (Math.min(left, turnBytes) / BYTES_PER_SECOND) * 1000;
      await setTimeout(Math.max(1, busyUntil - now));
    }
  };
  const isThere = (file: unknown) => String(file).startsWith(folder);
  Object.assign(fs.promises, {
    async stat(file: string) {
      if (isThere(file)) await transfer(1_000);
      return stat(file);
    },
    async readFile(file: string, options: 'utf8' | null = null) {
      const content = await readFile(file, options);
      if (isThere(file)) await transfer(content.length);
      return content;
    },
    async open(file: string, flags?: string) {
      const handle = await open(file, flags);
      const read = handle.read.bind(handle);
      if (isThere(file))
        handle.read = async (...args: unknown[]) => {
          const result = await Reflect.apply(read, handle, args);
          await transfer(result.bytesRead);
          return result;
        };
      return handle;
    },
  });
  syncBuiltinESMExports();
}

async function measureSlowDisk(userData: string): Promise<Times> {
  const folder = path.join(userData, 'share');
  mkdirSync(folder);
  const original = path.join(userData, 'photo.jpg');
  const picture = sharp({ create: { width: 6000, height: 4000, channels: 3, background: 'teal' } });
  const content = Buffer.alloc(PHOTO_BYTES);
  (await picture.jpeg().toBuffer()).copy(content);
  writeFileSync(original, content);
  const photos = Array.from({ length: PHOTOS + 1 }, (_, number) => path.join(folder, `${number}.jpg`));
  for (const photo of photos) symlinkSync(original, photo);
  const [opened = '', ...others] = photos;

  setUserDataFolder(userData);
  initCache();
  addPersistedFolder(folder);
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
  console.log(JSON.stringify(await measureSlowDisk(userData)));
  closeCache();
  rmSync(userData, { recursive: true, maxRetries: 3 });
  process.exit();
}
