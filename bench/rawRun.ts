// Developments of DNG files that are made for the purpose, by the built helper and by the built application.
import { execFile, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { text } from 'node:stream/consumers';
import { promisify } from 'node:util';
import { syntheticDng } from '../common/testing/syntheticDng.ts';
import type { DeveloperAnswer, DevelopOrder } from '../helpers/rawDeveloper/messages.ts';
import { bundleForPage } from '../tests/support/pageScript.ts';
import { inApplication } from './application.ts';
import { type Figures, secondsOf } from './figure.ts';

const SIZES = { 24: { width: 6000, height: 4000 }, 45: { width: 8256, height: 5504 } };
type Megapixels = keyof typeof SIZES;

const MAX_HELPER_BYTES = 2.2e9;
const helper = path.resolve(import.meta.dirname, '../dist/main/rawDeveloper.js');
const run = promisify(execFile);

async function withDng<Result>(
  megapixels: Megapixels,
  use: (file: string) => Promise<Result>,
): Promise<Result> {
  const folder = mkdtempSync(path.join(tmpdir(), 'kivoma-bench-'));
  try {
    const file = path.join(folder, 'picture.dng');
    // With noise, since an interpolation is quicker where it has nothing to decide.
    const scene = (x: number, y: number) => [x / 2, y / 2, 0.1 + Math.random() / 10] as const;
    writeFileSync(file, syntheticDng({ ...SIZES[megapixels], scene }));
    return await use(file);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** Needs LibRaw's own program; Debian has it in libraw-bin. Fails when the helper takes too much memory. */
function helperAgainstNative(megapixels: Megapixels) {
  return withDng(megapixels, async (file) => {
    const nativeArgs = ['-w', '-W', '-6', '-q', '3', '-Z', `${file}.ppm`, file];
    const reference = await secondsOf(() => run('dcraw_emu', nativeArgs));
    const seconds = await secondsOf(async () => {
      const bytes = await develop(file);
      if (!(bytes < MAX_HELPER_BYTES)) throw new Error(`The helper took ${(bytes / 1e9).toFixed(2)} GB`);
    });
    return { value: seconds, reference };
  });
}

/** Answers the most memory that the helper held at a time, in bytes. */
async function develop(source: string): Promise<number> {
  const printPeakMemory =
    'data:text/javascript,process.on("exit",()=>console.error(process.resourceUsage().maxRSS))';
  const usual = { demosaic: 'ahd', xtransPasses: 3, fbdd: 0, highlight: 0 };
  const child = fork(helper, {
    serialization: 'advanced',
    execArgv: ['--import', printPeakMemory],
    stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
  });
  const printed = child.stderr && text(child.stderr);
  child.send({ ...usual, source, target: `${source}.kvr16` } satisfies DevelopOrder);
  const [answer]: DeveloperAnswer[] = await once(child, 'message');
  child.disconnect();
  if (!answer || 'reason' in answer) throw new Error(answer?.reason);
  const kilobytes = String(await printed)
    .trim()
    .split('\n')
    .map(Number);
  return 1024 * Math.max(...kilobytes);
}

/**
 * Has the application develop a file for a window, and then asks for the same file again, which is answered from the
 * cache. Answers in seconds how long the pixels took to arrive: `afterHelper` from the answer of the helper that
 * developed them, `cached` from the second request. `bare` is what the browser alone needs to read as many bytes. Fails
 * when the second request asks a helper.
 */
async function decodeInWindow(megapixels: Megapixels) {
  const script = await bundleForPage('windows/platform/testing/pixelTransfer.page.ts');
  return withDng(megapixels, (file) =>
    inApplication(
      async ({ BrowserWindow }, given) => {
        const page = BrowserWindow.getAllWindows()[0]?.webContents;
        const asked = `vexaAPI.editmodeRaw16Generic(${JSON.stringify(given.file)})`;
        const decode = async () => {
          const error = await page?.executeJavaScript(
            `pageScript.withPixels(${asked}).then((answer) => answer.error)`,
          );
          if (error) throw new Error(error);
          return performance.now();
        };
        await page?.executeJavaScript(given.script);

        const helperAnswers: number[] = [];
        process.getBuiltinModule('diagnostics_channel').subscribe('child_process', (message) => {
          const { process: child } = message as { process: import('node:child_process').ChildProcess };
          child.on('message', () => helperAnswers.push(performance.now()));
        });
        const delays = process.getBuiltinModule('perf_hooks').monitorEventLoopDelay({ resolution: 1 });
        delays.enable();
        const first = await decode();
        const second = await decode();
        const [helperAnswer, ...further] = helperAnswers;
        if (!helperAnswer || further.length > 0)
          throw new Error(`${helperAnswers.length} helpers answered for one picture`);
        await page?.executeJavaScript(`${asked}.then(({ pixels }) => pageScript.readUnused(pixels))`);
        const bare = (performance.now() - second) / 1000;
        return {
          bare,
          afterHelper: (first - helperAnswer) / 1000,
          cached: (second - first) / 1000,
          hold: delays.max / 1e9,
        };
      },
      { file, script },
    ),
  );
}

export const figures = {
  developRaw24: {
    name: 'Developing a RAW file of 24 MP, in under 2.2 GB',
    against: 'native LibRaw',
    atMost: 2.3,
    measure: () => helperAgainstNative(24),
  },
  developRaw45: {
    name: 'Developing a RAW file of 45 MP, in under 2.2 GB',
    against: 'native LibRaw',
    atMost: 2.3,
    measure: () => helperAgainstNative(45),
  },
  pixelsToWindow: {
    name: '24 MP from the helper into the window',
    against: 'the browser for as many bytes',
    atMost: 2,
    async measure() {
      const { afterHelper, bare } = await decodeInWindow(24);
      return { value: afterHelper, reference: bare };
    },
  },
  cachedDecode: {
    name: '24 MP from the decode cache, without a process',
    against: 'the browser for as many bytes',
    atMost: 1.6,
    async measure() {
      const { cached, bare } = await decodeInWindow(24);
      return { value: cached, reference: bare };
    },
  },
  decodeHold: {
    name: 'Main process held while 45 MP are decoded',
    atMost: 0.05,
    measure: async () => ({ value: (await decodeInWindow(45)).hold }),
  },
} satisfies Figures;
