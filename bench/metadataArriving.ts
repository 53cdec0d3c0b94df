import type { MetadataLoadedEvent } from '../bridge/contract/metadata.ts';
import type { UiState } from '../common/settings/uiState.ts';
import { closeLibrary, getFilePathsOfRoot, openLibrary, writeUiStateSettings } from '../main/store/index.ts';
import { inApplication } from './application.ts';
import type { Figure, Figures } from './figure.ts';
import { gridScript, makeGridLibrary } from './gridOfPhotos.ts';
import { libraryRoot } from './library.ts';
import { figures as atRest, slowestFrames } from './scrollByWheel.ts';

/** Scrolls while 1,000 files a second get metadata that moves them to other places in the list. */
function scrollWhileMetadataArrives(sortBy: UiState['sortBy']): Figure {
  return {
    name: `Scroll 100,000 cards by ${sortBy} while metadata arrives, a frame`,
    atMost: atRest.scrollByWheel.atMost,
    async measure() {
      const userData = await makeGridLibrary();
      openLibrary();
      writeUiStateSettings({ sortBy });
      const filePaths = getFilePathsOfRoot(libraryRoot).slice(-40_000);
      closeLibrary();
      const scripts = { wait: gridScript(''), scroll: gridScript(slowestFrames('grid.scrollTop += 50;')) };
      return { value: await inApplication(scrollAndReport, { scripts, filePaths }, userData) };
    },
  };
}

async function scrollAndReport(
  { BrowserWindow }: typeof import('electron'),
  { scripts, filePaths }: { scripts: { wait: string; scroll: string }; filePaths: string[] },
): Promise<number> {
  const page = BrowserWindow.getAllWindows()[0]?.webContents;
  await page?.executeJavaScript(scripts.wait);
  let number = 0;
  const reporting = setInterval(() => {
    for (const filePath of filePaths.splice(0, 20)) {
      const creationTime = new Date(
        Date.UTC(2019, 0, 1) + ((++number * 7919) % 9600) * 3_600_000,
      ).toISOString();
      const metadata = { filePath, codec: 'NEF', creationTime, lensModel: `NIKKOR Z ${number % 30}0mm` };
      page?.send('metadata-loaded', {
        filePath,
        metadata,
        progress: number / 40_000,
      } satisfies MetadataLoadedEvent);
    }
  }, 20);
  return page?.executeJavaScript(scripts.scroll).finally(() => clearInterval(reporting));
}

export const figures = {
  scrollByDateWithMetadata: scrollWhileMetadataArrives('date'),
  scrollByLensWithMetadata: scrollWhileMetadataArrives('lens'),
} satisfies Figures;
