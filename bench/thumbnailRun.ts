// A run of the thumbnail queue in a process of its own, whose threads for such work are as many as the application's.
import { execFile } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import path from 'node:path';
import { promisify } from 'node:util';
import sharp from 'sharp';
import { addPage } from '../bridge/main/index.ts';
import { moreSampleMedia, sampleMedia } from '../common/testing/sampleMedia.ts';
import { libraryQueue } from '../main/pictures/libraryQueue.ts';
import { closeLibrary, openLibrary, writeUiStateSettings } from '../main/store/index.ts';
import { THREADS } from '../main/threads.ts';
import { setUserDataFolder } from '../main/userDataFolder.ts';
import { type Figures, secondsOf } from './figure.ts';

const samples = sampleMedia();
const cores = availableParallelism();

/**
 * The child prints it as JSON and the parent parses it; `reference` is there only for a run that
 * also times something to compare with.
 */
type Measured = { value: number; reference?: number };

/**
 * A key is also the command-line argument that picks the run. The bodies use `userData`, `queue`
 * and `waiting`, declared further down; that works because a run is called from the block at the
 * end, after these are set.
 */
const runs = {
  async jpegs() {
    const files = manyOf('jpeg/canon-eos-20d.jpg', 400);
    const folder = path.join(userData, 'bare');
    mkdirSync(folder);
    let remaining = files.entries();
    // Every loop draws from the one iterator in `remaining`, so with 8 cores eight pictures are in
    // work at once and none is made twice.
    const bareLoop = async () => {
      for (const [index, file] of remaining)
        await sharp(file)
          .resize({ width: 640, height: 640, fit: 'inside' })
          .jpeg({ quality: 82 })
          .toFile(path.join(folder, `${index}.jpg`));
    };
    // In turns, so that whatever else the machine does meanwhile slows both.
    const measured = { value: 0, reference: 0 };
    for (let start = 0; start < files.length; start += 100) {
      const some = files.slice(start, start + 100);
      remaining = some.entries();
      measured.reference += await secondsOf(() => Promise.all(Array.from({ length: cores }, bareLoop)));
      measured.value += await secondsOf(() => thumbnailsOf(some));
    }
    return measured;
  },

  async nefs() {
    const files = manyOf('raw/nikon-z5-portrait.nef', 600);
    return { value: await secondsOf(() => thumbnailsOf(files)) };
  },

  async heics() {
    const files = manyOf(moreSampleMedia('odd-files/iphone.heic'), 120);
    return { value: await secondsOf(() => thumbnailsOf(files)) };
  },

  /** Until the JPEGs are done that were asked for behind many HEICs. */
  async jpegsBehindHeics() {
    const jpegs = manyOf('jpeg/canon-eos-20d.jpg', 50);
    // Nobody waits for the HEICs: their reports find no entry in `waiting`, and the time ends with
    // the last JPEG.
    queue.add(manyOf(moreSampleMedia('odd-files/iphone.heic'), 1000), false);
    return { value: await secondsOf(() => thumbnailsOf(jpegs)) };
  },

  /** The longest that a card which has just come into view waits for its thumbnail. */
  async inView() {
    const files = manyOf('jpeg/canon-eos-20d.jpg', 50_000);
    queue.add(files, false);
    // Asks for the last ten files one after another, each only once the one before is done, and
    // keeps the longest wait instead of a mean.
    let seconds = 0;
    for (const file of files.slice(-10))
      seconds = Math.max(seconds, await secondsOf(() => reported(file, () => queue.prioritize([file]))));
    return { value: seconds };
  },

  /** The longest that the main process answers nobody. */
  async mainLoop() {
    const files = manyOf('raw/nikon-z5-portrait.nef', 50_000);
    let seconds = 0;
    let last = performance.now();
    // Without a delay the timer is due about every millisecond, so a longer gap between ticks is
    // time in which the loop was held: a tick 40 ms after the last gives 0.04.
    const timer = setInterval(() => {
      seconds = Math.max(seconds, (performance.now() - last) / 1000);
      last = performance.now();
    });
    queue.add(files, false);
    await reported(files[1500] ?? '', () => {});
    clearInterval(timer);
    return { value: seconds };
  },
};

/** Measures one of the runs. */
async function inOwnProcess(run: keyof typeof runs): Promise<Measured> {
  // libuv sizes its thread pool once, from the environment, so the value must be there when the
  // child starts.
  const env = { ...process.env, UV_THREADPOOL_SIZE: String(THREADS) };
  // Starts this same file as the main module. A child that exits with an error rejects here, and
  // anything else printed to stdout would break the parse.
  const { stdout } = await promisify(execFile)(process.execPath, [import.meta.filename, run], { env });
  return JSON.parse(stdout);
}

const userData = import.meta.main ? mkdtempSync(path.join(tmpdir(), 'kivoma-bench-')) : '';
const queue = libraryQueue();
/**
 * One resolver for each path: a second `reported` for a path still waited for would replace the
 * first, which then never settles.
 */
const waiting = new Map<string, () => void>();

/** So many names of one sample file. */
function manyOf(sample: string, count: number): string[] {
  const original = path.resolve(samples, sample);
  // Linking to a missing file would succeed and fail only later, when it is read.
  if (!existsSync(original)) throw new Error(`The sample file ${original} is not there`);
  const folder = path.join(userData, 'photos');
  mkdirSync(folder, { recursive: true });
  return Array.from({ length: count }, (_, index) => {
    const file = path.join(folder, `${index}${path.extname(sample)}`);
    // Links cost no copy of the picture. Names start at 0 again in each call, so a second call
    // with the same extension in one process fails on the existing link.
    symlinkSync(original, file);
    return file;
  });
}

function reported(filePath: string, ask: () => void): Promise<void> {
  return new Promise((resolve) => {
    // Registered before `ask`, so that a report that comes at once still finds it.
    waiting.set(filePath, resolve);
    ask();
  });
}

async function thumbnailsOf(files: string[]): Promise<void> {
  const all = files.map((file) => reported(file, () => {}));
  queue.add(files, false);
  await Promise.all(all);
}

export const figures = {
  thumbnailsOfJpegs: {
    name: 'Thumbnails of 400 JPEGs of 8 MP',
    against: 'a bare loop of sharp',
    atMost: 1.18,
    measure: () => inOwnProcess('jpegs'),
  },
  thumbnailsOfNefs: {
    name: 'Thumbnails of 600 NEFs',
    atMost: 4,
    measure: () => inOwnProcess('nefs'),
  },
  thumbnailsOfHeics: {
    name: 'Thumbnails of 120 HEICs of a phone',
    atMost: 20,
    measure: () => inOwnProcess('heics'),
  },
  thumbnailsBehindHeics: {
    name: 'Thumbnails of 50 JPEGs that wait behind 1,000 HEICs',
    atMost: 4,
    measure: () => inOwnProcess('jpegsBehindHeics'),
  },
  thumbnailInView: {
    name: 'Thumbnail in view while 50,000 wait',
    atMost: 0.3,
    measure: () => inOwnProcess('inView'),
  },
  mainLoopWithThumbnails: {
    name: 'Main process held while it makes thumbnails',
    atMost: 0.05,
    measure: () => inOwnProcess('mainLoop'),
  },
} satisfies Figures;

if (import.meta.main) {
  setUserDataFolder(userData);
  openLibrary();
  writeUiStateSettings({ displayMemoryBudget: '64gb' });
  addPage({
    id: 1,
    kind: 'main',
    isDestroyed: () => false,
    send: (channel, report) => {
      if (channel !== 'thumbnail-generated') return;
      const { filePath, success } = report as { filePath: string; success: boolean };
      // A failed file would leave its promise unsettled and the run waiting, so the process ends
      // with code 1 and the parent's call rejects.
      if (!success) {
        console.error(`No thumbnail of ${filePath}`);
        process.exit(1);
      }
      waiting.get(filePath)?.();
    },
  });
  const run = Object.entries(runs).find(([name]) => name === process.argv[2])?.[1];
  console.log(JSON.stringify(await run?.()));
  closeLibrary();
  rmSync(userData, { recursive: true, maxRetries: 3 });
  // Some runs end with files still queued, whose work could otherwise keep the process alive.
  process.exit();
}
