// Exports of files that are made for the purpose, by the queue of the built application.
import { execFile, spawnSync } from 'node:child_process';
import { linkSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { promisify } from 'node:util';
import { meanBy, memoize, range } from 'es-toolkit';
import sharp from 'sharp';
import { DEFAULT_EXPORT_SETTINGS, type ExportSettings } from '../common/export/exportSettings.ts';
import { syntheticDng } from '../common/testing/syntheticDng.ts';
import { bundleForPage } from '../tests/support/pageScript.ts';
import { inApplication } from './application.ts';
import { type Figures, secondsOf } from './figure.ts';

const SIZES = { 24: { width: 6000, height: 4000 }, 45: { width: 8256, height: 5504 } };

interface ExportRun {
  /** What each step takes by itself, for a file of the same kind, in seconds. */
  bare: { decode: number; draw: number; encode: number; write: number };
  /** For each item: how long it took, and the bytes that the window and the main process had at its end. */
  items: { seconds: number; memory: number }[];
  /** What the JPEG encoder took for all items, in seconds. */
  encoding: number;
  /** The longest time for which the window could not have answered the user, in seconds. */
  held: number;
}

/** Measured once for all figures. */
const queueOfTen = memoize(() => timeExports({ megapixels: 24, count: 10 }));

interface Queue {
  megapixels: keyof typeof SIZES;
  count: number;
  settings?: Partial<ExportSettings>;
  /** Which items are JPEG files; all others are RAW. */
  isJpeg?: (index: number) => boolean;
}

export async function timeExports(queue: Queue): Promise<ExportRun> {
  const folder = mkdtempSync(path.join(tmpdir(), 'kivoma-bench-'));
  try {
    const [photos, outputDir] = [path.join(folder, 'photos'), path.join(folder, 'out')];
    const files = await makeFiles(photos, queue);
    const script = await bundleForPage('windows/edit/testing/bareExport.page.ts');
    const settings = { ...DEFAULT_EXPORT_SETTINGS, outputDir, ...queue.settings };
    const run = await inApplication(exportInApplication, { photos, files, script, settings });
    if (readdirSync(outputDir).length !== files.length) throw new Error('Not all files were exported');
    return run;
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** How long darktable-cli takes to develop a RAW file of 24 megapixels, in seconds. */
async function timeDarktable(): Promise<number> {
  const folder = mkdtempSync(path.join(tmpdir(), 'kivoma-bench-'));
  try {
    const [first = '', second = ''] = await makeFiles(path.join(folder, 'photos'), {
      megapixels: 24,
      count: 1,
    });
    const ownSettings = ['--core', '--configdir', path.join(folder, 'settings'), '--library', ':memory:'];
    const develop = (file: string) =>
      promisify(execFile)('darktable-cli', [file, `${file}.jpg`, ...ownSettings]);
    // At its first start, darktable-cli sets itself up, which is not to be measured.
    await develop(first);
    return await secondsOf(() => develop(second));
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** Two RAW files, and then the queue's. */
async function makeFiles(folder: string, { megapixels, count, isJpeg }: Queue): Promise<string[]> {
  const size = SIZES[megapixels];
  const scene = (x: number, y: number) => [x / 2, y / 2, 0.1 + Math.random() / 10] as const;
  const grayJpeg = (sides: typeof size) =>
    sharp({ create: { ...sides, channels: 3, background: 'gray' } })
      .jpeg()
      .toBuffer();
  const preview = await grayJpeg({ width: 1620, height: 1080 });
  mkdirSync(folder);
  writeFileSync(`${folder}.dng`, syntheticDng({ ...size, scene, preview }));
  if (isJpeg) writeFileSync(`${folder}.jpg`, await grayJpeg(size));

  const extensions = ['dng', 'dng', ...range(count).map((index) => (isJpeg?.(index) ? 'jpg' : 'dng'))];
  return extensions.map((extension, number) => {
    const file = path.join(folder, `${number}.${extension}`);
    linkSync(`${folder}.${extension}`, file);
    return file;
  });
}

/** The first file warms everything up, and the second is for the bare steps. */
async function exportInApplication(
  { BrowserWindow, dialog }: typeof import('electron'),
  given: { photos: string; files: string[]; script: string; settings: ExportSettings },
): Promise<ExportRun> {
  const page = BrowserWindow.getAllWindows()[0]?.webContents;
  if (!page) throw new Error('There is no window');
  const { execFile } = process.getBuiltinModule('child_process');
  const run = process.getBuiltinModule('util').promisify(execFile);
  const memory = async () =>
    process.memoryUsage.rss() +
    1024 * Number((await run('ps', ['-o', 'rss=', '-p', `${page.getOSProcessId()}`])).stdout);
  const until = (condition: string) =>
    page.executeJavaScript(`new Promise((resolve) => {
      const timer = setInterval(() => (${condition}) && resolve(clearInterval(timer)), 10);
    })`);
  const store = '__kivoFileStore.getState()';
  const enqueue = (files: string[]) =>
    page.executeJavaScript(`${store}.enqueueExport(...${JSON.stringify([files, given.settings])})`);

  dialog.showOpenDialog = async () => ({ canceled: false, filePaths: [given.photos] });
  // A failure must not wait for an answer; it shows in the files that are missing.
  dialog.showMessageBox = async () => ({ response: 0, checkboxChecked: false });
  const addFolder =
    "[...document.querySelectorAll('button')].find((each) => each.innerText === '+ Add Folder')";
  await until(addFolder);
  await page.executeJavaScript(`${addFolder}.click()`);
  await until(`${store}.files.length === ${given.files.length}`);

  const [first = '', second, ...files] = given.files;
  await enqueue([first]);
  await until(`!${store}.exportQueueProcessing`);
  await page.executeJavaScript(given.script);
  const bareArgs = JSON.stringify([second, `${given.settings.outputDir}/bare.jpg`]);
  const bare = await page.executeJavaScript(`pageScript.timeBareExport(...${bareArgs})`);

  await page.executeJavaScript(`globalThis.held = 0;
    new PerformanceObserver((tasks) => { held = Math.max(held, ...tasks.getEntries().map((task) => task.duration)); })
      .observe({ type: 'longtask' });
    globalThis.encoding = 0;
    const { postMessage } = Worker.prototype;
    Worker.prototype.postMessage = function (step, ...options) {
      const start = performance.now();
      if (step.quality) this.addEventListener('message', () => { encoding += performance.now() - start; }, { once: true });
      return postMessage.call(this, step, ...options);
    };
    undefined`);
  const items = [];
  let start = performance.now();
  await enqueue(files);
  for (let number = 1; number <= files.length; number++) {
    await until(`!${store}.exportQueueProcessing || ${store}.exportQueueProgress?.current > ${number}`);
    const end = performance.now();
    items.push({ seconds: (end - start) / 1000, memory: await memory() });
    start = end;
  }
  const totals = await page.executeJavaScript('({ held: held / 1000, encoding: encoding / 1000 })');
  return { bare, items, ...totals };
}

/** Debian has `darktable-cli` in its package `darktable`. */
const hasDarktable = spawnSync('darktable-cli', ['--version']).status === 0;

export const figures = {
  exportRaw: {
    name: 'Exporting a RAW file of 24 MP as a full-size JPEG',
    against: 'a bare decode, draw and encode',
    atMost: 1.3,
    async measure() {
      const { bare, items } = await timeExports({ megapixels: 24, count: 1 });
      return {
        value: items[0]?.seconds ?? Number.NaN,
        reference: bare.decode + bare.draw + bare.encode,
      };
    },
  },
  exportTargetSize: {
    name: 'Exporting 24 MP under 5 MB, without its encodes',
    against: 'one decode, draw and write',
    // If the picture were drawn anew for every quality that is tried, it would take about twice as long as the
    // reference.
    atMost: 1.3,
    async measure() {
      const settings = { quality: 'target-size', targetSizeMb: 5 } as const;
      const { bare, items, encoding } = await timeExports({ megapixels: 24, count: 1, settings });
      const seconds = (items[0]?.seconds ?? Number.NaN) - encoding;
      return { value: seconds, reference: bare.decode + bare.draw + bare.write };
    },
  },
  exportQueue: {
    name: 'An item in an export queue of ten',
    ...(hasDarktable
      ? { against: 'darktable-cli', atMost: 0.67 }
      : { against: 'the longer of decoding, and drawing and writing', atMost: 1.2 }),
    async measure() {
      const { bare, items } = await queueOfTen();
      // The first item takes longer, since nothing could be decoded ahead for it.
      const seconds = meanBy(items.slice(1), (item) => item.seconds);
      const longestStep = Math.max(bare.decode, bare.draw + bare.encode + bare.write);
      return { value: seconds, reference: hasDarktable ? await timeDarktable() : longestStep };
    },
  },
  exportHold: {
    name: 'Hold the window while an export queue runs',
    atMost: 0.2,
    measure: async () => ({ value: (await queueOfTen()).held }),
  },
} satisfies Figures;
