import { chunk, memoize } from 'es-toolkit';
import type { CachedEntry, FileEntry, PersistedFileEntry } from '../../../common/library/mediaFile.ts';
import { withTrailingSeparator } from '../../withTrailingSeparator.ts';
import { inTransaction, statement } from '../connection.ts';
import { forgetLeftPath } from '../folders/leftPaths.ts';
import { asList, IN_LIST } from './pathList.ts';

/** A found file, as a scan lists it. */
export type ListedFile = Omit<PersistedFileEntry, 'synced' | 'thumbSynced'>;

export type PersistedFileWithMetadata = PersistedFileEntry & {
  [Column in 'metadata' | 'thumbPath' | 'scrubReady']: CachedEntry[Column] | null;
};

/**
 * The columns that `storeFiles` fills, in the order of its parameters. With named parameters, storing a hundred
 * thousand files would take a quarter longer.
 */
const COLUMNS = [
  'filePath',
  'hash',
  'fileName',
  'fileSize',
  'mtime',
  'extension',
  'codecType',
  'folderPath',
  'mediaType',
] as const satisfies (keyof ListedFile)[];
const valuesOf = (file: ListedFile) => COLUMNS.map((column) => file[column]);

const NOW = "CAST(unixepoch('subsec') * 1000 AS INTEGER)";

// A file that a scan lists again has to be sent to the cloud again, but not its thumbnail.
const storeFiles = memoize((count: number) =>
  statement<(string | number)[]>(`
    INSERT INTO files (${COLUMNS}, synced, listedAt)
    VALUES ${Array(count).fill(`(${COLUMNS.map(() => '?')}, 0, ${NOW})`)}
    ON CONFLICT (filePath) DO UPDATE SET
      listedAt = iif((fileSize = excluded.fileSize AND mtime = excluded.mtime)
        OR filePath IN (SELECT filePath FROM prints), listedAt, excluded.listedAt),
      hash = excluded.hash, fileName = excluded.fileName, fileSize = excluded.fileSize, mtime = excluded.mtime,
      extension = excluded.extension, codecType = excluded.codecType, folderPath = excluded.folderPath,
      mediaType = excluded.mediaType, synced = 0`),
);
/**
 * How many files one statement stores. With one statement for each file, a hundred thousand would take a third longer.
 */
const FILES_AT_ONCE = 10;

const everyFile = statement<[], PersistedFileEntry>('SELECT * FROM files');
const everyFileWithMetadata = statement<[], PersistedFileWithMetadata>(`
  SELECT files.*, metadata, thumbPath, scrubReady FROM files LEFT JOIN cache USING (filePath)`);
const someFiles = statement<[paths: string], FileEntry>(`
  SELECT filePath, fileName, fileSize, mtime, extension, codecType, mediaType
  FROM files WHERE filePath ${IN_LIST}`);
const fileWithEnding = statement<[{ ending: string }], { filePath: string }>(
  'SELECT filePath FROM files WHERE substr(filePath, -length(@ending)) = @ending COLLATE NOCASE',
);

const nextOutdated = statement<[{ inside: string; after: string }], { filePath: string }>(`
  SELECT filePath FROM file_index JOIN files USING (filePath)
  WHERE metadataReady = 0 AND codec IS NOT NULL AND filePath > @after AND filePath < @inside || char(0x10ffff)
  ORDER BY filePath LIMIT 100`);

export function upsertPersistedFile(file: ListedFile): void {
  upsertPersistedFiles([file]);
}

export function upsertPersistedFiles(files: readonly ListedFile[]): void {
  inTransaction(() => {
    for (const some of chunk(files, FILES_AT_ONCE)) storeFiles(some.length).run(...some.flatMap(valuesOf));
  });
  for (const { filePath } of files) forgetLeftPath(filePath);
}

export function getPersistedFiles(): PersistedFileEntry[] {
  return everyFile.all();
}

/** Reads all metadata, some kilobytes a file. */
export function getPersistedFilesWithMetadata(): PersistedFileWithMetadata[] {
  return everyFileWithMetadata.all();
}

/**
 * The files in a folder and below whose metadata was read once, and has to be read again. They come batch by batch, each
 * looked up when the one before is done with.
 */
export function* readOutdatedFiles(folder: string): Generator<string[]> {
  const inside = withTrailingSeparator(folder);
  for (let last: string | undefined = inside; last; ) {
    const filePaths: string[] = nextOutdated.all({ inside, after: last }).map(({ filePath }) => filePath);
    if (filePaths.length > 0) yield filePaths;
    last = filePaths.at(-1);
  }
}

/** Answers those of the files that are in the library, as windows list them. */
export function getFileEntries(filePaths: readonly string[]): FileEntry[] {
  return someFiles.all(asList(filePaths));
}

/** One of the files with this name, whatever the case of its letters from a to z. */
export function getFilePathByFileName(fileName: string): string | null {
  return fileWithEnding.get({ ending: `/${fileName}` })?.filePath ?? null;
}
