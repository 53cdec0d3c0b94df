import type { ManagedFolder } from '../../../common/library/folders.ts';
import { inTransaction, statement } from '../connection.ts';
import { asList, IN_LIST } from '../files/pathList.ts';
import { hasPathPrefixSql, withoutTrailingSeparator } from './paths.ts';

const byId = statement<[folderId: string], ManagedFolder>('SELECT * FROM managed_folders WHERE folderId = ?');
const byPath = statement<[folderPath: string], ManagedFolder>(
  'SELECT * FROM managed_folders WHERE folderPath = ?',
);
const byPrefix = statement<[{ from: string }], ManagedFolder>(
  `SELECT * FROM managed_folders WHERE ${hasPathPrefixSql('folderPath')} ORDER BY folderPath`,
);
const releasePath = statement<[Pick<ManagedFolder, 'folderId' | 'folderPath'>]>(
  'DELETE FROM managed_folders WHERE folderPath = @folderPath AND folderId <> @folderId',
);
type BackedUpFolder = ManagedFolder & { formerPath: string };
const byFormerPath = statement<[paths: string], BackedUpFolder>(
  `SELECT * FROM managed_folders WHERE formerPath ${IN_LIST}`,
);
const storeFormerPath = statement<[formerPath: string | null, folderId: string]>(
  'UPDATE managed_folders SET formerPath = ? WHERE folderId = ?',
);
const store = statement<[Omit<ManagedFolder, 'formerPath'>]>(`
  INSERT INTO managed_folders (folderId, folderPath, updatedAt, isOwn, copyOf, formerPath)
  VALUES (@folderId, @folderPath, @updatedAt, @isOwn,
    ifnull((SELECT copyOf FROM managed_folders WHERE folderId = @copyOf), @copyOf),
    (SELECT folderPath FROM managed_folders WHERE folderId = @copyOf AND formerPath IS NOT @folderPath))
  ON CONFLICT (folderId) DO UPDATE SET
    folderPath = excluded.folderPath, updatedAt = excluded.updatedAt, isOwn = max(isOwn, excluded.isOwn),
    copyOf = ifnull(excluded.copyOf, copyOf)`);

export function getManagedFolderById(folderId: string): ManagedFolder | null {
  return byId.get(folderId) ?? null;
}

export function getManagedFolderAt(folderPath: string): ManagedFolder | null {
  return byPath.get(folderPath) ?? null;
}

/** The folders with a marker at or under the path. */
export function getManagedFoldersByPrefix(folderPath: string): ManagedFolder[] {
  return byPrefix.all({ from: withoutTrailingSeparator(folderPath) });
}

/** The copies of these folders, and those that were there before they were found on another disk. */
export const getBackupsOf = (folderPaths: readonly string[]): BackedUpFolder[] =>
  byFormerPath.all(asList(folderPaths));

export const setFormerPath = (folderId: string, formerPath: string | null) =>
  void storeFormerPath.run(formerPath, folderId);

/**
 * Binds a marker's id to the folder that carries it. A path has one id at most, and an id one path. `isOwn` says that
 * this library has made the marker, and `copyOf` of which folder this one is a copy. Both are remembered when a later
 * call leaves them out. The copy of a copy counts as a copy of the first folder.
 */
export function upsertManagedFolder(
  folderId: string,
  folderPath: string,
  isOwn = false,
  copyOf: string | null = null,
): void {
  inTransaction(() => {
    releasePath.run({ folderId, folderPath });
    store.run({ folderId, folderPath, updatedAt: Date.now(), isOwn: isOwn ? 1 : 0, copyOf });
  });
}
