import { hasPathPrefix } from '../../../common/base/paths.ts';
import type { PersistedFolder } from '../../../common/library/folders.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import { inTransaction, statement } from '../connection.ts';

const allRoots = statement<[], PersistedFolder>('SELECT * FROM folders ORDER BY sortOrder, addedAt');
const add = statement<[{ folderPath: string; now: number }]>(`
  INSERT OR IGNORE INTO folders (folderPath, addedAt, sortOrder)
  SELECT @folderPath, @now, coalesce(max(sortOrder) + 1, 0) FROM folders`);
const setOrder = statement<[sortOrder: number, folderPath: string]>(
  'UPDATE folders SET sortOrder = ? WHERE folderPath = ?',
);
const setScanned = statement<[now: number, folderPath: string]>(
  'UPDATE folders SET lastScannedAt = ? WHERE folderPath = ?',
);
const setVolume = statement<[volumeUUID: string, folderPath: string]>(
  'UPDATE folders SET volumeUUID = ? WHERE folderPath = ?',
);
const newestChange = statement<[folderPath: string], { mtime: number | null }>(
  'SELECT max(mtime) AS mtime FROM files WHERE folderPath = ?',
);
const filesOfRoot = statement<[folderPath: string], { filePath: string }>(
  'SELECT filePath FROM files WHERE folderPath = ?',
);
const rootOfFile = statement<[filePath: string], { folderPath: string }>(
  'SELECT folderPath FROM files WHERE filePath = ?',
);

/** The root folders in the user's order. */
export function getPersistedFolders(): PersistedFolder[] {
  return allRoots.all();
}

/** Puts a new root last. One that is there already stays as it is. */
export function addPersistedFolder(folderPath: string): void {
  add.run({ folderPath, now: Date.now() });
}

/** Roots that are not named keep their position. */
export function saveFolderOrder(folderPaths: string[]): void {
  inTransaction(() => folderPaths.forEach((folderPath, position) => void setOrder.run(position, folderPath)));
}

/** Notes the end of a scan that saw the whole root. */
export function updateFolderLastScannedAt(folderPath: string): void {
  setScanned.run(Date.now(), folderPath);
}

export function updateFolderVolumeUUID(folderPath: string, volumeUUID: string): void {
  setVolume.run(volumeUUID, folderPath);
}

/** When the newest of a root's listed files was changed; null when none is listed. */
export function getMaxMtimeForFolder(folderPath: string): number | null {
  return newestChange.get(folderPath)?.mtime ?? null;
}

export function getFilePathsOfRoot(folderPath: string): string[] {
  return filesOfRoot.all(folderPath).map(({ filePath }) => filePath);
}

/** The root folder that a file belongs to: the innermost. The user-data folder is outside every root around it. */
export function rootOf(filePath: string): PersistedFolder | undefined {
  const ownFolder = hasPathPrefix(filePath, userDataFolder()) ? userDataFolder() : '';
  const roots = getPersistedFolders().filter(
    ({ folderPath }) => hasPathPrefix(filePath, folderPath) && folderPath.startsWith(ownFolder),
  );
  return roots.toSorted((one, other) => other.folderPath.length - one.folderPath.length)[0];
}

/** The root under which a file is listed. */
export function getFileFolderPath(filePath: string): string | null {
  return rootOfFile.get(filePath)?.folderPath ?? null;
}
