import { access, readdir, readFile } from 'node:fs/promises';
import path from 'node:path';
import { clearCachedThumbnailPaths } from '../store/index.ts';
import { makeThumbnail, TIMED_OUT } from './makeThumbnail.ts';
import { findRecordedThumbnail } from './thumbnailFiles.ts';

/** A file's thumbnail as a JPEG, made if there is none yet. Null when it can't be. */
export async function getThumbnailDataBuffer(filePath: string): Promise<Buffer | null> {
  try {
    const thumbPath = await ensureThumbnail(filePath);
    return thumbPath === null ? null : await readFile(thumbPath);
  } catch (error) {
    console.warn(`[thumb-batch] ${filePath}:`, error);
    return null;
  }
}

/** Where a file's thumbnail is, made if there is none yet. Null when it can't be. */
export async function ensureThumbnail(filePath: string): Promise<string | null> {
  return (await findRecordedThumbnail(filePath)) ?? renewThumbnail(filePath);
}

/** Makes a file's thumbnail anew. When it can't be, an older one is forgotten, unless the disk is merely absent. */
export async function renewThumbnail(filePath: string): Promise<string | null> {
  const made = await makeThumbnail(filePath);
  if (made.ok) return made.thumbPath;
  console.warn(`[thumb-batch] ${filePath}: ${made.error}`);
  if (made === TIMED_OUT || (await isOnAbsentDisk(filePath))) return findRecordedThumbnail(filePath);
  clearCachedThumbnailPaths([filePath]);
  return null;
}

/** An ejected disk leaves no folder, or an empty one. From a folder with other files, a missing file was deleted. */
async function isOnAbsentDisk(filePath: string): Promise<boolean> {
  const exists = await access(filePath).then(
    () => true,
    () => false,
  );
  if (exists) return false;
  const neighbours = await readdir(path.dirname(filePath)).catch(() => []);
  return neighbours.length === 0;
}
