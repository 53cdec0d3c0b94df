/*
 * Measures how far the resident memory of the main process rises above its start while a file of
 * three chunks is uploaded. The settings are stored and the library is closed before the
 * application starts on the same user-data folder. There `growthDuringUpload` starts the upload
 * from the page and samples the memory meanwhile.
 */
import { truncateSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { CHUNK_SIZE } from '../main/lightroom/master.ts';
import { standInService } from '../main/lightroom/testing/standInService.ts';
import { closeLibrary, openLibrary, setSetting } from '../main/store/index.ts';
import { inApplication } from './application.ts';
import type { Figures } from './figure.ts';
import { makeLibrary } from './library.ts';

export const figures = {
  lightroomMemory: {
    name: 'Lightroom: growth while three chunks go up',
    atMost: CHUNK_SIZE / 1e9,
    unit: 'GB',
    async measure() {
      // The service is disposed of when `measure` ends, so the upload has to be awaited inside it.
      using service = await standInService();
      process.env.KIVOMA_LIGHTROOM_SERVICE = service.address;
      const userData = makeLibrary(0);
      openLibrary();
      setSetting('lightroomEnabled', 'true');
      setSetting('lightroomApiKey', service.apiKey);
      setSetting('lightroomToken', JSON.stringify({ accessToken: '', refreshToken: 'secret-refresh' }));
      closeLibrary();
      const panorama = path.join(userData, 'panorama.tif');
      writeFileSync(panorama, '');
      // Extends the empty file to its full size with zeros, without holding or writing them here.
      truncateSync(panorama, 3 * CHUNK_SIZE);
      return { value: await inApplication(growthDuringUpload, panorama, userData) };
    },
  },
} satisfies Figures;

async function growthDuringUpload(
  { BrowserWindow }: typeof import('electron'),
  file: string,
): Promise<number> {
  const before = process.memoryUsage.rss();
  let most = before;
  // A peak between two samples goes unseen, hence the short interval.
  const watch = setInterval(() => {
    most = Math.max(most, process.memoryUsage.rss());
  }, 10);
  const page = BrowserWindow.getAllWindows()[0]?.webContents;
  const result = await page?.executeJavaScript(`vexaAPI.lightroomUpload(${JSON.stringify([file])})`);
  clearInterval(watch);
  if (!result.success) throw new Error(result.error);
  return (most - before) / 1e9;
}
