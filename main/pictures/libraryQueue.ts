import { availableParallelism } from 'node:os';
import path from 'node:path';
import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import { parsePixelSize } from '../../common/metadata/pixelSize.ts';
import { heifDecodersFor } from '../decoders/index.ts';
import { getFileIndexEntry, readDisplayMemoryBudgetProfile, walCheckpoint } from '../store/index.ts';
import { needsDecoder } from './sourcePicture.ts';
import { ThumbnailQueue } from './thumbnailQueue.ts';
import { ensureThumbnail } from './thumbnails.ts';

/** The queue that makes the thumbnails of the library's files. */
export function libraryQueue(): ThumbnailQueue {
  return new ThumbnailQueue({
    make: ensureThumbnail,
    isHeavy: needsDecoder,
    workersFor,
    cores: availableParallelism(),
    afterHundred: walCheckpoint,
  });
}

/** A HEIF picture keeps one core busy for half a second, and takes far less memory than a frame of a large clip. */
function workersFor(filePath: string): number {
  const workers = readDisplayMemoryBudgetProfile().thumbnailBatchConcurrency;
  const isHeif = mediaKindOf(extensionOf(path.basename(filePath)))?.codecType === 'HEIF';
  if (!isHeif) return workers;
  const size = parsePixelSize(getFileIndexEntry(filePath)?.resolution);
  return Math.min(3 * workers, heifDecodersFor(size ? size.w * size.h : 0));
}
