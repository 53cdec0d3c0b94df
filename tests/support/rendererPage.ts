// The renderer on a real WebGL context: its test script is bundled and run in the application's main window.
import type { Page } from 'playwright-core';
import type { RendererScript } from '../../windows/edit/testing/rendererScript.ts';
import { bundleForPage } from './pageScript.ts';

/** A script that leaves a `RendererScript` in the page, as `pageScript.rendererScript`. */
export const bundleRendererScript = () => bundleForPage('windows/edit/testing/renderer.page.ts');

export type RendererInPage = <Name extends keyof RendererScript>(
  name: Name,
  ...args: Parameters<RendererScript[Name]>
) => Promise<Awaited<ReturnType<RendererScript[Name]>>>;

export async function loadRendererScript(page: Page): Promise<RendererInPage> {
  await page.evaluate(await bundleRendererScript());
  return (name, ...args) => {
    const call: { name: string; args: unknown[] } = { name, args };
    return page.evaluate(
      (given) => Reflect.get(globalThis, 'pageScript').rendererScript[given.name](...given.args),
      call,
    );
  };
}
