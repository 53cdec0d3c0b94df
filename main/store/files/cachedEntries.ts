import type { CachedEntry } from '../../../common/library/mediaFile.ts';
import { statement } from '../connection.ts';
import type { SeenFile } from './folderContents.ts';
import { asList, IN_LIST } from './pathList.ts';

const readOne = statement<[filePath: string], CachedEntry>('SELECT * FROM cache WHERE filePath = ?');
const readAndStamp = statement<[now: number, filePath: string], CachedEntry>(
  'UPDATE cache SET accessedAt = ? WHERE filePath = ? RETURNING *',
);
const readAll = statement<[], CachedEntry>('SELECT * FROM cache');
const metadataOf = statement<[paths: string], { filePath: string; metadata: string }>(
  `SELECT filePath, metadata FROM cache WHERE metadata IS NOT NULL AND filePath ${IN_LIST}`,
);
const rowsOf = statement<[paths: string], Pick<CachedEntry, 'filePath' | 'metadata' | 'thumbPath'>>(
  `SELECT filePath, metadata, thumbPath FROM cache WHERE filePath ${IN_LIST}`,
);
const versionsOf = statement<[paths: string], SeenFile>(
  `SELECT filePath, fileSize, mtime FROM cache WHERE filePath ${IN_LIST}`,
);
const thumbnailsOf = statement<[paths: string], { filePath: string; thumbPath: string }>(
  `SELECT filePath, thumbPath FROM cache WHERE thumbPath IS NOT NULL AND filePath ${IN_LIST}`,
);

const readUpright = statement<[filePath: string], Pick<CachedEntry, 'pixelsUpright'>>(
  'SELECT pixelsUpright FROM cache WHERE filePath = ?',
);
const storeUpright = statement<[upright: number, filePath: string]>(
  'UPDATE cache SET pixelsUpright = ? WHERE filePath = ?',
);
const storeScrubReady = statement<[filePath: string]>('UPDATE cache SET scrubReady = 1 WHERE filePath = ?');

/** Also notes the time of the access, if it can. For many files, `getCachedEntryReadOnly` is faster. */
export function getCachedEntryByFilePath(filePath: string): CachedEntry | null {
  try {
    return readAndStamp.get(Date.now(), filePath) ?? null;
  } catch {
    return getCachedEntryReadOnly(filePath);
  }
}

export function getCachedEntryReadOnly(filePath: string): CachedEntry | null {
  return readOne.get(filePath) ?? null;
}

/** Reads all metadata, some kilobytes a file. */
export function getAllCachedEntries(): CachedEntry[] {
  return readAll.all();
}

/** The stored text by path, for the files that have one. */
export function getMetadataBatch(filePaths: readonly string[]): Record<string, string> {
  return Object.fromEntries(
    metadataOf.all(asList(filePaths)).map(({ filePath, metadata }) => [filePath, metadata]),
  );
}

export function getCacheRowsByFilePaths(filePaths: readonly string[]) {
  return rowsOf.all(asList(filePaths));
}

export function getCacheThumbRowsByFilePaths(filePaths: readonly string[]) {
  return thumbnailsOf.all(asList(filePaths));
}

/** The versions of the files that were last read: something may have been made from them. */
export function getVersionsRead(filePaths: readonly string[]): SeenFile[] {
  return versionsOf.all(asList(filePaths));
}

/** Whether the pixels of the large preview need no turning; null while that isn't known. */
export function getPixelsUpright(filePath: string): boolean | null {
  const upright = readUpright.get(filePath)?.pixelsUpright ?? null;
  return upright === null ? null : upright === 1;
}

/**
 * A failure is only logged: the value is found out again at the next look, and a library that can't be written to must
 * not keep a photo from being shown.
 */
export function setPixelsUpright(filePath: string, upright: boolean): void {
  try {
    storeUpright.run(upright ? 1 : 0, filePath);
  } catch (error) {
    console.error('[cache] the turn of a preview could not be stored:', filePath, error);
  }
}

export function setScrubReady(filePath: string): void {
  storeScrubReady.run(filePath);
}
