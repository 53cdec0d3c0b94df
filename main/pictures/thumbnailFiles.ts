// The files that thumbnails are kept in, and how they are found again.
import { rm } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { compact, uniq, without } from 'es-toolkit';
import { sendToMainWindow } from '../../bridge/main/index.ts';
import { extensionOf } from '../../common/library/mediaKinds.ts';
import { exists } from '../files/index.ts';
import {
  getCacheThumbRowsByFilePaths,
  getEditParams,
  getFileIndexEntry,
  getThumbnailDir,
  type NewThumbnail,
  setCachedThumbnail,
  takeClearedThumbnail,
} from '../store/index.ts';

export const THUMBNAIL_LONG_EDGE = 640;
export const THUMBNAIL_SUFFIX = '_thumb.jpg';

/** Of these kinds, earlier versions made thumbnails that are no longer good enough. */
const GENERATIONS: Record<string, string> = { '.rw2': '_rw2v2', '.nef': '_nefsdkv2', '.nrw': '_nefsdkv2' };

/** Windows may still be loading a thumbnail when the next one replaces it. */
const KEEP_REPLACED_MS = 5_000;

const suffixOf = (filePath: string) =>
  (GENERATIONS[extensionOf(path.basename(filePath))] ?? '') + THUMBNAIL_SUFFIX;

/** Where the thumbnail of this version of a file belongs. That of an edit is named after the edit's time. */
export function thumbnailPathOf(filePath: string, hash: string, editedAt?: number): string {
  const edit = editedAt === undefined ? '' : `_edit${editedAt}`;
  return path.join(getThumbnailDir(), hash + edit + suffixOf(filePath));
}

/** The time of the edit that a thumbnail shows; undefined when it shows the file's own picture. */
export function editShownBy(thumbPath: string): number | undefined {
  const editedAt = /_edit(\d+)_/.exec(path.basename(thumbPath))?.[1];
  return editedAt === undefined ? undefined : Number(editedAt);
}

/** The thumbnail that is recorded for a file, if it is still there and good enough. */
export async function findRecordedThumbnail(filePath: string): Promise<string | null> {
  for (const thumbPath of recordedPaths(filePath)) {
    if (isGoodEnough(filePath, thumbPath) && (await exists(thumbPath))) return thumbPath;
  }
  return null;
}

/** When an edit is removed while its photo is out of reach, the edit's thumbnail is left over. That one is refused. */
function isGoodEnough(filePath: string, thumbPath: string): boolean {
  if (!thumbPath.endsWith(suffixOf(filePath))) return false;
  return editShownBy(thumbPath) === undefined || getEditParams(filePath) !== null;
}

/** Records a new thumbnail. Those that it replaces are removed a little later, unless they are recorded again by then. */
export function replaceThumbnail(thumbnail: NewThumbnail): void {
  const { filePath, thumbPath } = thumbnail;
  const earlier = compact([...recordedPaths(filePath), takeClearedThumbnail(filePath)]);
  setCachedThumbnail(thumbnail);
  const editedAt = getEditParams(filePath)?.updatedAt;
  const showsEdit = (each: string) => editShownBy(each) === editedAt;
  if (!showsEdit(thumbPath) && earlier.some(showsEdit)) sendToMainWindow('onEditedThumbnailLost', filePath);
  removeReplaced(filePath, without(earlier, thumbPath)).catch((error) =>
    console.warn('[thumb-batch]', error),
  );
}

async function removeReplaced(filePath: string, replaced: readonly string[]): Promise<void> {
  if (replaced.length === 0) return;
  await setTimeout(KEEP_REPLACED_MS, null, { ref: false });
  const recorded = recordedPaths(filePath);
  for (const thumbPath of replaced.filter((each) => !recorded.includes(each) && isThumbnailFile(each)))
    await rm(thumbPath, { force: true });
}

/** The thumbnails that the file's cache row and its index row name. */
function recordedPaths(filePath: string): string[] {
  const cached = getCacheThumbRowsByFilePaths([filePath])[0]?.thumbPath;
  const indexed = getFileIndexEntry(filePath)?.thumbPath;
  return uniq([cached, indexed]).filter((thumbPath) => typeof thumbPath === 'string');
}

/** A damaged row must not name a file for removal that isn't a thumbnail. */
const isThumbnailFile = (thumbPath: string) =>
  path.dirname(thumbPath) === getThumbnailDir() && thumbPath.endsWith(THUMBNAIL_SUFFIX);
