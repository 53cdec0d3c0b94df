import { availableParallelism } from 'node:os';
import { readDisplayMemoryBudgetProfile, walCheckpoint } from '../store/index.ts';
import { needsDecoder } from './sourcePicture.ts';
import { ThumbnailQueue } from './thumbnailQueue.ts';
import { ensureThumbnail } from './thumbnails.ts';

/** The queue that makes the thumbnails of the library's files. */
export function libraryQueue(): ThumbnailQueue {
  return new ThumbnailQueue({
    make: ensureThumbnail,
    isHeavy: needsDecoder,
    workers: () => readDisplayMemoryBudgetProfile().thumbnailBatchConcurrency,
    cores: availableParallelism(),
    afterHundred: walCheckpoint,
  });
}
