import path from 'node:path';
import { memoize, uniq } from 'es-toolkit';
import { broadcastAll } from '../../bridge/main/index.ts';
import { createBatcher } from '../../common/base/batcher.ts';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { takeUpKeptMarks } from '../folders/index.ts';
import { pushPendingSync } from '../icloud/index.ts';
import { readDisplayMemoryBudgetProfile, walCheckpoint } from '../store/index.ts';
import { diskFolderOf } from '../volumes/index.ts';
import { type LoadedFile, loadFile } from './loadFile.ts';
import { recognized, storeFiles } from './storeFiles.ts';

const CHECKPOINT_EVERY = 100;
const BATCH_LIMITS = { waitMs: 50, flushAtSize: 50 };

/** Files that are being loaded. Every window will hear of them, whoever asked. */
const awaited = new Set<string>();

/** Loads the records of the files and sends each to every window. Resolves when all are sent. */
export const loadMetadataBatchFromMain = (filePaths: readonly string[]): Promise<void> =>
  loadBatch(filePaths, takeUpMarks);

async function loadBatch(
  filePaths: readonly string[],
  whenRead?: (filePaths: readonly string[]) => Promise<void>,
): Promise<void> {
  const wanted = uniq(filePaths).filter((filePath) => filePath && !awaited.has(filePath));
  for (const filePath of wanted) awaited.add(filePath);
  let done = 0;

  // Storing several at once takes a quarter of the time.
  const loaded = createBatcher<LoadedFile>(BATCH_LIMITS, (batch) => {
    const checkpoints = Math.floor(done / CHECKPOINT_EVERY);
    for (const { filePath, metadata } of storeFiles(batch)) {
      awaited.delete(filePath);
      done++;
      broadcastAll('onMetadataLoaded', { filePath, metadata, progress: done / wanted.length });
    }
    if (Math.floor(done / CHECKPOINT_EVERY) > checkpoints) walCheckpoint();
  });

  try {
    const { metadataBatchConcurrency } = readDisplayMemoryBudgetProfile();
    // Each disk has its own workers, since those of a disk that does not answer are held up.
    const diskOf = memoize(diskFolderOf);
    const byDisk = Map.groupBy(wanted, (filePath) => diskOf(path.dirname(filePath))).values();
    await Promise.all(
      Array.from(byDisk, (files) =>
        forEachConcurrent(metadataBatchConcurrency, files, async (filePath) => {
          loaded.add(await recognized(await loadFile(filePath, false)));
        }),
      ),
    );
    loaded.flush();
    await whenRead?.(wanted);
  } finally {
    for (const filePath of wanted) awaited.delete(filePath);
    broadcastAll('onBatchMetadataComplete');
    void pushPendingSync();
  }
}

/** Gives photos that were read the marks of their old paths, if they are known again. */
export async function takeUpMarks(filePaths: readonly string[]): Promise<void> {
  const knownAgain = await takeUpKeptMarks(filePaths);
  // Corrected times and positions are among the marks, and are shown with the metadata.
  if (knownAgain.length > 0) await loadBatch(knownAgain);
}
