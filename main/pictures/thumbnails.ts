import { readdir, readFile } from 'node:fs/promises';
import path from 'node:path';
import { clearCachedThumbnailPaths } from '../store/index.ts';
import { askDisk, pathExists } from '../volumes/index.ts';
import { findEditedPreview } from './editedPictures.ts';
import { makeThumbnail, TIMED_OUT } from './makeThumbnail.ts';
import { findShownThumbnail, type ShownThumbnail } from './shownThumbnail.ts';
import { editShownBy } from './thumbnailFiles.ts';

/** A file's thumbnail as a JPEG, made if there is none yet. Null when it can't be. */
export async function getThumbnailDataBuffer(filePath: string): Promise<Buffer | null> {
  try {
    const thumbnail = await ensureThumbnail(filePath);
    return thumbnail && (await readFile(thumbnail.path));
  } catch (error) {
    console.warn(`[thumb-batch] ${filePath}:`, error);
    return null;
  }
}

/** A file's thumbnail, made if there is none yet. Null when it can't be. */
async function ensureThumbnail(filePath: string): Promise<ShownThumbnail | null> {
  return (await findShownThumbnail(filePath)) ?? renewThumbnail(filePath);
}

/**
 * Answers the given thumbnail or, when a picture of the file's present edit is stored and the thumbnail doesn't show
 * that edit, a new one.
 */
export async function withStoredEdit(filePath: string, shown: ShownThumbnail): Promise<ShownThumbnail> {
  const edited = await findEditedPreview(filePath);
  if (!edited || editShownBy(shown.path) === edited.editedAt) return shown;
  const made = await makeThumbnail(filePath);
  return made.ok ? made : shown;
}

/**
 * Makes a file's thumbnail anew. When it can't be, an older one is forgotten, unless the disk is merely absent. Calls
 * `onRead` once the disk is no longer needed.
 */
export async function renewThumbnail(filePath: string, onRead?: () => void): Promise<ShownThumbnail | null> {
  const made = await makeThumbnail(filePath, onRead);
  if (made.ok) return made;
  console.warn(`[thumb-batch] ${filePath}: ${made.error}`);
  const kept =
    made === TIMED_OUT || (await isOnAbsentDisk(filePath)) ? await findShownThumbnail(filePath) : null;
  if (!kept) clearCachedThumbnailPaths([filePath]);
  return kept;
}

/** An ejected disk leaves no folder, or an empty one. From a folder with other files, a missing file was deleted. */
async function isOnAbsentDisk(filePath: string): Promise<boolean> {
  if (await pathExists(filePath)) return false;
  const folder = path.dirname(filePath);
  const neighbours = await askDisk(folder, () => readdir(folder)).catch(() => []);
  return neighbours.length === 0;
}
