import { randomInt } from 'node:crypto';
import type { Page } from 'playwright-core';
import type { RemoteWebStatus } from '../../common/remote/remoteWeb.ts';
import { REMOTE_WEB_PATH } from '../../common/remote/routes.ts';

/** Starts the server for phones from the main window's page, on a port that other tests are unlikely to want. */
export async function startRemoteServer(page: Page): Promise<{ url: string; origin: string }> {
  await page.evaluate(
    `vexaAPI.remoteWebPortSetSettings({ mode: 'auto', port: ${randomInt(10_000, 30_000)} })`,
  );
  const { port } = await page.evaluate<RemoteWebStatus>('vexaAPI.remoteWebStart()');
  const origin = `http://127.0.0.1:${port}`;
  return { url: origin + REMOTE_WEB_PATH, origin };
}
