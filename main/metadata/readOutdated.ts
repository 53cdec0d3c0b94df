import { stat } from 'node:fs/promises';
import { isEqual } from 'es-toolkit';
import { broadcastAll } from '../../bridge/main/index.ts';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import { getFileIndexEntry, readOutdatedFiles, walCheckpoint } from '../store/index.ts';
import { askDisk, isDiskSilent, isOnlyInCloud } from '../volumes/index.ts';
import { takeUpMarks } from './loadMetadataBatch.ts';
import { loadSingleMetadata } from './loadSingleMetadata.ts';

const reading = new SingleFlight<void>();

/**
 * Reads the files of a root again that an earlier version has read, or that were out of reach when they should have been
 * read. That can take hours, and what is known of them is shown meanwhile. So it takes one file after the other, and none
 * that is only in the cloud. When it is cut off, it goes on after the next scan.
 */
export const readOutdated = (root: string): Promise<void> =>
  reading.run(root, async () => {
    for (const filePaths of readOutdatedFiles(root)) {
      if (isDiskSilent(root)) return;
      for (const filePath of filePaths) if (await isReadable(filePath)) await readAgain(filePath);
      walCheckpoint();
      await takeUpMarks(filePaths);
    }
  });

/** Waits, as thumbnails do, while the user waits for something else from this disk. */
const isReadable = (filePath: string): Promise<boolean> =>
  askDisk(filePath, () => stat(filePath), 'thumbnail').then(
    (status) => !isOnlyInCloud(status),
    () => false,
  );

/** Tells the windows only of a file that is now listed differently: when one is selected, they read all about it. */
async function readAgain(filePath: string): Promise<void> {
  const before = getFileIndexEntry(filePath);
  const metadata = await loadSingleMetadata(filePath);
  if (!isEqual({ ...before, metadataReady: 1 }, getFileIndexEntry(filePath)))
    broadcastAll('onMetadataLoaded', { filePath, metadata, progress: 1 });
}
