import { hash } from 'node:crypto';
import { readdir, rm } from 'node:fs/promises';
import path from 'node:path';
import { chunk } from 'es-toolkit';
import type { CachedEntry } from '../../../common/library/mediaFile.ts';
import { statement } from '../connection.ts';
import { getCachePath } from '../open.ts';
import { isFileHash } from './fileHash.ts';
import { asList, IN_LIST } from './pathList.ts';

/** Raised when stored edited previews no longer show what the editor does. */
export const EDITED_PREVIEW_CACHE_VERSION = 'v4';

/** So few are deleted at a time that other work with files gets its turn. */
const BATCH_SIZE = 50;

/** What the cache knew of a file; nulls when it had no row. */
export type SourceOfDerivedFiles = Pick<CachedEntry, 'filePath' | 'thumbPath'> & { hash: string | null };

const stillListed = statement<[paths: string], { filePath: string }>(
  `SELECT filePath FROM files WHERE filePath ${IN_LIST}`,
);

/** Holds thumbnails and scrub strips. */
export function getThumbnailDir(): string {
  return path.join(getCachePath(), 'thumbnails');
}

export function getEditedPreviewDir(): string {
  return path.join(getCachePath(), 'edited-previews');
}

/** Where the edited preview of a display path lies. The hash is that of the cache row, if there is one. */
export function editedPreviewCachePath(filePath: string, cachedHash: string | null): string {
  const version = cachedHash ? `|${cachedHash}` : '';
  const name = hash('sha256', `${EDITED_PREVIEW_CACHE_VERSION}|${filePath}${version}`).slice(0, 24);
  return path.join(getEditedPreviewDir(), `${name}_edited_preview.jpg`);
}

/**
 * Deletes what was made from files that have left the library: thumbnails, scrub strips, edited previews. Files
 * that are listed again by the time their turn comes keep theirs. What can't be deleted stays behind.
 */
export async function deleteDerivedFiles(sources: readonly SourceOfDerivedFiles[]): Promise<void> {
  for (const batch of chunk(sources, BATCH_SIZE)) {
    const paths = asList(batch.map(({ filePath }) => filePath));
    const listed = new Set(stillListed.all(paths).map(({ filePath }) => filePath));
    await deleteAll(batch.filter(({ filePath }) => !listed.has(filePath)).flatMap(derivedFilesOf));
  }
}

export function deleteAllThumbnails(): Promise<void> {
  return emptyFolder(getThumbnailDir());
}

export function deleteAllEditedPreviews(): Promise<void> {
  return emptyFolder(getEditedPreviewDir());
}

/** Whatever the database says, the paths lie in our own folders and have the names that we give. */
function derivedFilesOf({ filePath, hash, thumbPath }: SourceOfDerivedFiles): string[] {
  const derived = [editedPreviewCachePath(filePath, hash)];
  if (hash && isFileHash(hash)) derived.push(path.join(getThumbnailDir(), `${hash}_scrub`));
  const thumbnail = path.basename(thumbPath ?? '');
  if (/^[0-9a-f]{64}\w*_thumb\.jpg$/.test(thumbnail)) derived.push(path.join(getThumbnailDir(), thumbnail));
  return derived;
}

async function emptyFolder(folder: string): Promise<void> {
  const names = await readdir(folder).catch(() => []);
  for (const batch of chunk(names, BATCH_SIZE)) await deleteAll(batch.map((name) => path.join(folder, name)));
}

async function deleteAll(paths: string[]): Promise<void> {
  await Promise.allSettled(paths.map((each) => rm(each, { recursive: true, force: true })));
}
