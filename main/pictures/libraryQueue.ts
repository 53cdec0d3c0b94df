import { availableParallelism } from 'node:os';
import { readDisplayMemoryBudgetProfile, walCheckpoint } from '../store/index.ts';
import { needsDecoder } from './sourcePicture.ts';
import { ThumbnailQueue } from './thumbnailQueue.ts';
import { keepOrMakeThumbnail } from './thumbnails.ts';

/** The queue that makes the thumbnails of the library's files. */
export function libraryQueue(): ThumbnailQueue {
  return new ThumbnailQueue({
    make: keepOrMakeThumbnail,
    isDemanding: needsDecoder,
    workers: () => readDisplayMemoryBudgetProfile().thumbnailBatchConcurrency,
    cores: availableParallelism(),
    afterHundred: walCheckpoint,
  });
}
