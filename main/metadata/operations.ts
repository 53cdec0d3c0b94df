/*
 * Connects the metadata functions to those who start them: windows ask through the bridge, and the
 * scan reports changed files and scanned roots. Each request handler passes its arguments on and
 * answers with the result, while work that the scan has started has nobody to answer, so its
 * failures end in the log.
 */
import { handle, listen } from '../../bridge/main/index.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import { onFilesChanged, onRootsScanned } from '../scan/index.ts';
import { isLibraryPath } from '../store/index.ts';
import { clearMetadata } from './clearMetadata.ts';
import { loadMetadataBatchFromMain } from './loadMetadataBatch.ts';
import { loadSingleMetadata } from './loadSingleMetadata.ts';
import { writeQuilltag } from './quilltag.ts';
import { readOutdated } from './readOutdated.ts';
import { refreshEmbeddedLensCorrectionMetadata } from './refreshLensCorrection.ts';

/** Lets the user choose where to save a file in the system's dialog; null when it was cancelled. */
export type ChooseTarget = (question: {
  title?: string;
  fileName: string;
  kind: { name: string; extensions: string[] };
}) => Promise<string | null>;

export function registerMetadataIPC(chooseTarget: ChooseTarget): void {
  // A path outside the library gets null before anything tries to load it.
  handle('getMetadata', (_sender, filePath) =>
    isLibraryPath(filePath) ? loadSingleMetadata(filePath) : null,
  );
  handle('refreshEmbeddedLensCorrectionMetadata', (_sender, filePath) =>
    refreshEmbeddedLensCorrectionMetadata(filePath),
  );
  handle('clearMetadataCache', (_sender, filePaths) => clearMetadata(filePaths));
  // A cancelled dialog answers success false with a count of 0. A failed write rejects instead, so
  // the two can be told apart.
  handle('exportQuilltag', async () => {
    // The date in the suggested name is in UTC, so near midnight it can differ from the local day.
    const target = await chooseTarget({
      title: getCurrentMainMessages().dialog.exportQuilltag,
      fileName: `Kivoma_${new Date().toISOString().slice(0, 10)}.quilltag`,
      kind: { name: 'Quilltag', extensions: ['quilltag'] },
    });
    return target ? { success: true, count: await writeQuilltag(target) } : { success: false, count: 0 };
  });
  listen('batchLoadMetadata', (_sender, filePaths) => loadMetadataBatchFromMain(filePaths));
  // Without the catch, a failure here would be an unhandled rejection.
  onFilesChanged((filePaths) => {
    loadMetadataBatchFromMain(filePaths).catch((error) =>
      console.error('[metadata] changed files could not be read:', error),
    );
  });
  // The roots are read side by side. The first failure is logged, and the other roots go on
  // regardless.
  onRootsScanned((roots) => {
    Promise.all(roots.map(readOutdated)).catch((error) =>
      console.error('[metadata] not all files were read again:', error),
    );
  });
}
