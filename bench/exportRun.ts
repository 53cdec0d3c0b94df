// Exports of DNG files that are made for the purpose, by the queue of the built application.
import { linkSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { memoize, range } from 'es-toolkit';
import sharp from 'sharp';
import { DEFAULT_EXPORT_SETTINGS, type ExportSettings } from '../common/export/exportSettings.ts';
import { syntheticDng } from '../common/testing/syntheticDng.ts';
import { bundleForPage } from '../tests/support/pageScript.ts';
import { inApplication } from './application.ts';

const SIZES = { 24: { width: 6000, height: 4000 }, 45: { width: 8256, height: 5504 } };

interface ExportRun {
  /** Of a file of the same kind, in seconds. */
  bare: { decode: number; draw: number; encode: number; write: number };
  /** For each item: how long it took, and the bytes that the window and the main process had at its end. */
  items: { seconds: number; memory: number }[];
  /** The longest time for which the window could not have answered the user, in seconds. */
  held: number;
}

export const bareSecondsOf = ({ bare }: ExportRun) => bare.decode + bare.draw + bare.encode;

/** Measured once for all figures. */
export const queueOfTen = memoize(() => timeExports(24, 10));

export async function timeExports(
  megapixels: keyof typeof SIZES,
  count: number,
  given: Partial<ExportSettings> = {},
): Promise<ExportRun> {
  const folder = mkdtempSync(path.join(tmpdir(), 'kivoma-bench-'));
  try {
    const [photos, outputDir] = [path.join(folder, 'photos'), path.join(folder, 'out')];
    const files = await makeDngs(photos, SIZES[megapixels], count + 2);
    const script = await bundleForPage('windows/edit/testing/bareExport.page.ts');
    const settings = { ...DEFAULT_EXPORT_SETTINGS, outputDir, ...given };
    const run = await inApplication(exportInApplication, { photos, files, script, settings });
    if (readdirSync(outputDir).length !== count + 2) throw new Error('Not all files were exported');
    return run;
  } finally {
    rmSync(folder, { recursive: true });
  }
}

async function makeDngs(folder: string, size: { width: number; height: number }, count: number) {
  const at = (number: number) => path.join(folder, `${number}.dng`);
  const scene = (x: number, y: number) => [x / 2, y / 2, 0.1 + Math.random() / 10] as const;
  const preview = await sharp({ create: { width: 1620, height: 1080, channels: 3, background: 'gray' } })
    .jpeg()
    .toBuffer();
  mkdirSync(folder);
  writeFileSync(at(0), syntheticDng({ ...size, scene, preview }));
  for (const number of range(1, count)) linkSync(at(0), at(number));
  return range(count).map(at);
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
      .observe({ type: 'longtask' })`);
  const items = [];
  let start = performance.now();
  await enqueue(files);
  for (let number = 1; number <= files.length; number++) {
    await until(`!${store}.exportQueueProcessing || ${store}.exportQueueProgress?.current > ${number}`);
    const end = performance.now();
    items.push({ seconds: (end - start) / 1000, memory: await memory() });
    start = end;
  }
  return { bare, items, held: (await page.executeJavaScript('held')) / 1000 };
}
