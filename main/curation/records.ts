import type { Stats } from 'node:fs';
import path from 'node:path';
import type { FileEntry } from '../../common/mediaFile.ts';
import { extensionOf, mediaKindOf } from '../../common/mediaKinds.ts';
import type { TrashEntry } from '../../common/trash.ts';
import { sameSourceVersion } from '../scan/index.ts';
import {
  clearCachedMetadata,
  clearCachedThumbnailPaths,
  clearFileInfoDeletions,
  deletePersistedFile,
  deleteTrashEntriesByIds,
  getOrganizeDb,
  insertTrashEntry,
  moveFolder,
  removePersistedFolder,
  type SourceOfDerivedFiles,
  upsertPersistedFile,
} from '../store/index.ts';
import { rootOf } from './oldPlace.ts';
import { getTrashDir } from './trashFolder.ts';

// What was done with a photo is stored under its path, and goes with it into the trash and back. Left behind, it would
// fall to the next photo of that name: cameras begin again at 1.

/** The two places of a photo that is brought to the trash or back. */
export type Places = Pick<TrashEntry, 'originalPath' | 'trashPath'>;

type Version = Pick<Stats, 'size' | 'mtimeMs'>;

/** Those of the files that are in the library. */
export function listedFiles(filePaths: readonly string[]): FileEntry[] {
  return getOrganizeDb()
    .prepare<[string], FileEntry>(`
      SELECT filePath, fileName, fileSize, mtime, extension, codecType, mediaType
      FROM files WHERE filePath IN (SELECT value FROM json_each(?))`)
    .all(JSON.stringify(filePaths));
}

export function trashEntryAt(trashPath: string): TrashEntry | undefined {
  return getOrganizeDb()
    .prepare<[string], TrashEntry>('SELECT * FROM trash_entries WHERE trashPath = ?')
    .get(trashPath);
}

/** Takes a file out of the library, and into the trash. */
export function recordTrashed(
  { originalPath, trashPath }: Places,
  version: Version,
  deletedAt: number,
): void {
  const { fileName, folderPath, extension } = getFileInfo(originalPath);
  const unitFolder = path.dirname(trashPath);
  inOne(() => {
    const [listed] = listedFiles([originalPath]);
    if (!listed) throw new Error('It is not in the library');
    if (!sameSourceVersion(version, listed.fileSize, listed.mtime)) forgetPictures(originalPath);
    moveFolder(originalPath, trashPath, unitFolder);
    unlist(trashPath);
    // The cloud has still to hear of it.
    deletePersistedFile(originalPath);
    insertTrashEntry({
      originalPath,
      originalFolderPath: folderPath,
      trashPath,
      trashUnitId: path.basename(unitFolder),
      fileName,
      fileSize: version.size,
      mediaType: mediaKindOf(extension)?.mediaType ?? 'still',
      codecType: extension.slice(1).toUpperCase(),
      deletedAt,
    });
  });
}

/** Puts a file back into the library. When its root has left that meanwhile, only its marks return. */
export function recordRestored(entry: TrashEntry, { size, mtimeMs }: Version): void {
  const { id, originalPath, trashPath } = entry;
  const root = rootOf(originalPath)?.folderPath;
  inOne(() => {
    // A scan may have found it before.
    unlist(originalPath);
    list({ ...entry, fileSize: size }, mtimeMs, root ?? '');
    moveFolder(trashPath, originalPath, root ?? '');
    if (!root) unlist(originalPath);
    clearFileInfoDeletions([originalPath]);
    deleteTrashEntriesByIds([id]);
  });
}

/** Forgets files that were deleted from the trash, and all that was stored for them. Answers what was made from them. */
export function forgetTrashed(entries: readonly TrashEntry[]): SourceOfDerivedFiles[] {
  return inOne(() => {
    // In a root of their own, they leave the library with it.
    const root = getTrashDir();
    for (const entry of entries) list(entry, entry.deletedAt, root);
    const { files } = removePersistedFolder(root);
    deleteTrashEntriesByIds(entries.map(({ id }) => id));
    // Edited previews are named for the old places.
    const oldPaths = new Map(entries.map(({ trashPath, originalPath }) => [trashPath, originalPath]));
    return files.flatMap((file) => [file, { ...file, filePath: oldPaths.get(file.filePath) ?? '' }]);
  });
}

export function getFileInfo(filePath: string) {
  const fileName = path.basename(filePath);
  return { fileName, folderPath: path.dirname(filePath), extension: extensionOf(fileName) };
}

/** Lists a file where it lies in the trash. */
function list(entry: TrashEntry, mtime: number, folderPath: string): void {
  const { originalPath, trashPath, fileName, fileSize, codecType, mediaType } = entry;
  const extension = extensionOf(fileName);
  const kind = { codecType, mediaType, ...mediaKindOf(extension) };
  // Unlike that of a scan: the next one will look at the file, and name its kind for sure.
  const hash = `${originalPath}_${fileSize}_${mtime}`;
  upsertPersistedFile({
    filePath: trashPath,
    hash,
    fileName,
    fileSize,
    mtime,
    extension,
    ...kind,
    folderPath,
  });
}

function unlist(filePath: string): void {
  getOrganizeDb().prepare('DELETE FROM files WHERE filePath = ?').run(filePath);
}

/** They show an earlier version of the file. */
function forgetPictures(filePath: string): void {
  clearCachedMetadata([filePath]);
  clearCachedThumbnailPaths([filePath]);
}

/** All of the changes are stored, or none. */
function inOne<Result>(changes: () => Result): Result {
  return getOrganizeDb().transaction(changes).immediate();
}
