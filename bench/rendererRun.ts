import { bundleRendererScript } from '../tests/support/rendererPage.ts';
import type { RendererScript } from '../windows/edit/testing/rendererScript.ts';
import { inApplication } from './application.ts';

type Call<Name extends keyof RendererScript> = [name: Name, ...args: Parameters<RendererScript[Name]>];

interface Run<Result> {
  result: Result;
  seconds: number;
  /** Of the window's process, in bytes: the most during the call, and what is left after a garbage collection. */
  peakMemory: number;
  memoryLeft: number;
}

/** Makes the calls one after another in the main window. */
export async function runRenderer<Name extends keyof RendererScript>(
  ...calls: Call<Name>[]
): Promise<Run<Awaited<ReturnType<RendererScript[Name]>>>[]> {
  const scripts = calls.map(
    ([name, ...args]) => `pageScript.rendererScript.${name}(...${JSON.stringify(args)})`,
  );
  return inApplication(
    async ({ BrowserWindow }, { bundle, scripts }) => {
      const page = BrowserWindow.getAllWindows()[0]?.webContents;
      if (!page) throw new Error('There is no window');
      await page.executeJavaScript(bundle);
      const { execFileSync } = process.getBuiltinModule('child_process');
      const memory = () =>
        1024 * Number(execFileSync('ps', ['-o', 'rss=', '-p', `${page.getOSProcessId()}`]));

      const runs = [];
      for (const script of scripts) {
        let peakMemory = 0;
        const watch = setInterval(() => {
          peakMemory = Math.max(peakMemory, memory());
        }, 50);
        const start = performance.now();
        const result = await page.executeJavaScript(script).finally(() => clearInterval(watch));
        const seconds = (performance.now() - start) / 1000;
        // Large buffers that are never touched take no memory, but set off the garbage collector.
        await page.executeJavaScript(
          '(async () => { for (let i = 0; i < 20; i++) await new Promise((next) => setTimeout(next, 50, new ArrayBuffer(2 ** 28))); })()',
        );
        runs.push({ result, seconds, peakMemory, memoryLeft: memory() });
      }
      return runs;
    },
    { bundle: await bundleRendererScript(), scripts },
  );
}

export const inMegabytes = (bytes: number) => `${Math.round(bytes / 1e6)} MB`;
