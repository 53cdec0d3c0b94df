import path from 'node:path';
import type { MetadataLoadedEvent } from '../bridge/contract/metadata.ts';
import type { FileMetadata } from '../common/metadata/fileMetadata.ts';
import type { UiState } from '../common/settings/uiState.ts';
import {
  closeLibrary,
  getFilePathsOfRoot,
  getOrganizeDb,
  openLibrary,
  writeUiStateSettings,
} from '../main/store/index.ts';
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
    measure: async () => ({
      value: await whileMetadataArrives({ sortBy }, slowestFrames('grid.scrollTop += 50;')),
    }),
  };
}

/**
 * How much of the time the window can do nothing else, in percent. It is asked once a millisecond: asked all the time, it
 * would collect garbage. Single reports, which take less, don't count.
 */
const timeHeld = `
  const start = performance.now();
  let held = 0;
  for (let answered = start; answered < start + 10_000; ) {
    while (performance.now() < answered + 1);
    const asked = performance.now();
    await scheduler.postTask(() => {});
    answered = performance.now();
    if (answered - asked > 1) held += answered - asked;
  }
  return (100 * held) / (performance.now() - start);`;

/** Answers with what a script for the page results in. Most photos of the library belong to bursts. */
async function whileMetadataArrives(uiState: Partial<UiState>, script: string): Promise<number> {
  const userData = await makeGridLibrary();
  openLibrary();
  writeUiStateSettings(uiState);
  getOrganizeDb().exec(`
    UPDATE file_index SET cameraModel = 'NIKON Z 8', burstGroupId = 1 + shutterCount / 5
    WHERE shutterCount % 20 < 15`);
  const reports = getFilePathsOfRoot(libraryRoot).slice(-40_000).map(reportOf);
  closeLibrary();
  return inApplication(runAndReport, { wait: gridScript(''), run: gridScript(script), reports }, userData);
}

/** Five photos in a row are a burst. */
function reportOf(filePath: string, number: number): MetadataLoadedEvent {
  const burst = Math.floor(number / 5);
  const metadata: FileMetadata = {
    filePath,
    fileName: path.basename(filePath),
    fileSize: 52_000_000,
    codec: 'NEF',
    resolution: '8256x5504',
    creationTime: new Date(
      Date.UTC(2019, 0, 1) + ((burst * 7919) % 9600) * 3_600_000 + number * 1000,
    ).toISOString(),
    cameraMake: 'NIKON CORPORATION',
    cameraModel: 'NIKON Z 8',
    burstGroupId: 1 + burst,
    lensModel: `NIKKOR Z ${number % 30}0mm`,
  };
  return { filePath, metadata, progress: number / 40_000 };
}

async function runAndReport(
  { BrowserWindow }: typeof import('electron'),
  { wait, run, reports }: { wait: string; run: string; reports: MetadataLoadedEvent[] },
): Promise<number> {
  const page = BrowserWindow.getAllWindows()[0]?.webContents;
  await page?.executeJavaScript(wait);
  const reporting = setInterval(() => {
    for (const report of reports.splice(0, 20)) page?.send('metadata-loaded', report);
  }, 20);
  return page?.executeJavaScript(run).finally(() => clearInterval(reporting));
}

export const figures = {
  scrollByDateWithMetadata: scrollWhileMetadataArrives('date'),
  scrollByLensWithMetadata: scrollWhileMetadataArrives('lens'),
  heldByMetadataWithStacks: {
    name: 'Held by metadata for 100,000 photos, with bursts stacked',
    atMost: 15,
    unit: '%',
    measure: async () => ({
      value: await whileMetadataArrives({ nikonBurstAutoStackingEnabled: true }, timeHeld),
    }),
  },
} satisfies Figures;
