import type { TrashEntry, TrashUnit } from '../../../common/library/trash.ts';
import { withTrailingSeparator } from '../../withTrailingSeparator.ts';
import { statement } from '../connection.ts';
import type { SeenFile } from './folderContents.ts';
import { asList, IN_LIST } from './pathList.ts';

const store = statement<[Omit<TrashEntry, 'id'>]>(`
  INSERT INTO trash_entries
    (originalPath, originalFolderPath, trashPath, trashUnitId, fileName, fileSize, mediaType, codecType, deletedAt,
      folderId, foreignVolume)
  VALUES
    (@originalPath, @originalFolderPath, @trashPath, @trashUnitId, @fileName, @fileSize, @mediaType, @codecType,
      @deletedAt, @folderId, @foreignVolume)`);

/**
 * Import and organize remember the hash and the time of each file that they have written. When the user deletes the
 * file, this replaces its time, so that the automatic import doesn't bring it back.
 */
export const THROWN_AWAY = -1;
const noteThrownAway = statement<[originalPath: string]>(
  `UPDATE organize_dest_hash SET mtime = ${THROWN_AWAY} WHERE destPath = ?`,
);

const readAll = statement<[], TrashEntry>('SELECT * FROM trash_entries ORDER BY deletedAt DESC');
const readUnit = statement<[trashUnitId: string], TrashEntry>(
  'SELECT * FROM trash_entries WHERE trashUnitId = ? ORDER BY fileName',
);
const readSome = statement<[ids: string], TrashEntry>(`SELECT * FROM trash_entries WHERE id ${IN_LIST}`);
const readOne = statement<[trashPath: string], TrashEntry>('SELECT * FROM trash_entries WHERE trashPath = ?');
const readUnits = statement<[], TrashUnit>(`
  SELECT trashUnitId, min(deletedAt) AS deletedAt, count(*) AS fileCount, sum(fileSize) AS totalSize
  FROM trash_entries GROUP BY trashUnitId ORDER BY min(deletedAt) DESC`);
const readSize = statement<[], { size: number }>(
  'SELECT ifnull(sum(fileSize), 0) AS size FROM trash_entries',
);

const filesOfSizes = statement<[sizes: string], SeenFile>(`
  SELECT filePath, fileSize, mtime FROM (
    SELECT filePath, fileSize, mtime FROM files
    UNION ALL SELECT filePath, fileSize, mtime FROM missing_files WHERE filePath NOT IN (SELECT filePath FROM files))
  WHERE fileSize ${IN_LIST}`);

const relocate = statement<[{ id: number; trashPath: string }]>(
  'UPDATE trash_entries SET trashPath = @trashPath WHERE id = @id',
);
const followFolder = statement<[{ folderId: string; folder: string; inside: string }]>(`
  UPDATE trash_entries SET originalFolderPath = @folder,
    originalPath = @inside || ltrim(substr(originalPath, length(originalFolderPath) + 1), '/\\')
  WHERE folderId = @folderId AND originalFolderPath <> @folder`);
const removeSome = statement<[ids: string]>(`DELETE FROM trash_entries WHERE id ${IN_LIST}`);
const removeUnit = statement<[trashUnitId: string]>('DELETE FROM trash_entries WHERE trashUnitId = ?');
const removeAll = statement<[]>('DELETE FROM trash_entries');

export function insertTrashEntry(entry: Omit<TrashEntry, 'id'>): void {
  store.run(entry);
  noteThrownAway.run(entry.originalPath);
}

/** The latest first. */
export function getAllTrashEntries(): TrashEntry[] {
  return readAll.all();
}

/** Answers the entries in the order of their file names. */
export function getTrashEntriesByUnit(trashUnitId: string): TrashEntry[] {
  return readUnit.all(trashUnitId);
}

export function getTrashEntriesByIds(ids: readonly number[]): TrashEntry[] {
  return readSome.all(asList(ids));
}

export function getTrashEntryAt(trashPath: string): TrashEntry | null {
  return readOne.get(trashPath) ?? null;
}

/** The latest first. */
export function getTrashUnits(): TrashUnit[] {
  return readUnits.all();
}

/** Files that are listed, or marked and missing. */
export const findFilesOfSizes = (sizes: readonly number[]): SeenFile[] => filesOfSizes.all(asList(sizes));

export function setTrashPath(id: number, trashPath: string): void {
  relocate.run({ id, trashPath });
}

/** Has the trashed files of a folder return to the path where the folder is. */
export function followTrashedFolder(folderId: string, folder: string): void {
  followFolder.run({ folderId, folder, inside: withTrailingSeparator(folder) });
}

/** In bytes. */
export function getTrashTotalSize(): number {
  return readSize.get()?.size ?? 0;
}

export function deleteTrashEntriesByIds(ids: readonly number[]): void {
  removeSome.run(asList(ids));
}

export function deleteTrashEntriesByUnit(trashUnitId: string): void {
  removeUnit.run(trashUnitId);
}

export function deleteAllTrashEntries(): void {
  removeAll.run();
}
