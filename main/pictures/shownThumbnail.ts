import { readFile } from 'node:fs/promises';
import { broadcastAll } from '../../bridge/main/index.ts';
import type { FileIndexEntry } from '../../common/library/fileIndex.ts';
import { parsePixelSize } from '../../common/metadata/pixelSize.ts';
import { containerOf, inspectFile } from '../containers/index.ts';
import { getFileIndexEntry, upsertFileIndexHints } from '../store/index.ts';
import { needsDecoder } from './sourcePicture.ts';
import { findRecordedThumbnail } from './thumbnailFiles.ts';
import { FIRST_QUARTER_TURN, orientationOf, verifyOutputUpright } from './uprightness.ts';

/** A file's thumbnail as cards show it. */
export interface ShownThumbnail {
  path: string;
  /** Whether its pixels need no turning. */
  preRotated: boolean;
}

/** Tells every window what has become of a file's thumbnail; null when none could be made. */
export function announceThumbnail(filePath: string, thumbnail: ShownThumbnail | null): void {
  const { path: thumbPath = null, preRotated = false } = thumbnail ?? {};
  broadcastAll('onThumbnailGenerated', { filePath, success: thumbnail !== null, thumbPath, preRotated });
}

/** Null when there is none. */
export async function findShownThumbnail(filePath: string): Promise<ShownThumbnail | null> {
  const thumbPath = await findRecordedThumbnail(filePath);
  if (!thumbPath) return null;
  const known = getFileIndexEntry(filePath);
  const preRotated = known?.preRotated === 1 || (await isUpright(filePath, thumbPath, known));
  if (known?.thumbPath !== thumbPath || known.preRotated !== Number(preRotated))
    upsertFileIndexHints({ filePath, thumbPath, preRotated });
  return { path: thumbPath, preRotated };
}

/**
 * Used when `preRotated` is not stored, or is stored as false, which earlier versions sometimes got wrong.
 */
async function isUpright(
  filePath: string,
  thumbPath: string,
  known: FileIndexEntry | null,
): Promise<boolean> {
  if (needsDecoder(filePath) && (await inspectFile(filePath, containerOf)) !== 'jpeg') return true;
  if (known?.preRotated === 0 && !known.resolution) return false;
  const orientation = await orientationOf(filePath);
  if (orientation < FIRST_QUARTER_TURN) return orientation === 1;
  const thumbnail = await readFile(thumbPath);
  // The size is that of the stored pixels.
  const stored = parsePixelSize(known?.resolution);
  const isStoredUpright = stored !== undefined && stored.h > stored.w;
  return isStoredUpright !== verifyOutputUpright(thumbnail, orientation, isStoredUpright);
}
