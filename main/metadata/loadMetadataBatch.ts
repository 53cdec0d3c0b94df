import { broadcastAll } from '../../bridge/main/index.ts';
import { readDisplayMemoryBudgetProfile, walCheckpoint } from '../store/index.ts';
import { inLots } from './inLots.ts';
import { type LoadedFile, loadFile } from './loadFile.ts';
import { storeFiles } from './storeFiles.ts';

const CHECKPOINT_EVERY = 100;

/** Files of which every window is going to hear, whoever asked. */
const awaited = new Set<string>();

/** Loads the records of the files and sends each to every window. Resolves when all are sent. */
export async function loadMetadataBatchFromMain(filePaths: readonly string[]): Promise<void> {
  const wanted = [...new Set(filePaths)].filter((filePath) => filePath && !awaited.has(filePath));
  for (const filePath of wanted) awaited.add(filePath);
  let done = 0;

  // Storing several at once takes a quarter of the time.
  const loaded = inLots<LoadedFile>((lot) => {
    const checkpoints = Math.floor(done / CHECKPOINT_EVERY);
    for (const { filePath, metadata } of storeFiles(lot)) {
      awaited.delete(filePath);
      done++;
      broadcastAll('onMetadataLoaded', { filePath, metadata, progress: done / wanted.length });
    }
    if (Math.floor(done / CHECKPOINT_EVERY) > checkpoints) walCheckpoint();
  });

  const remaining = wanted.values();
  const work = async () => {
    for (const filePath of remaining) loaded.add(await loadFile(filePath));
  };
  try {
    const { metadataBatchConcurrency } = readDisplayMemoryBudgetProfile();
    await Promise.all(Array.from({ length: metadataBatchConcurrency }, work));
    loaded.flush();
  } finally {
    for (const filePath of wanted) awaited.delete(filePath);
    broadcastAll('onBatchMetadataComplete');
  }
}
