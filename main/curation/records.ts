import { randomUUID } from 'node:crypto';
import path from 'node:path';
import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import { type SeenVersion, sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import { broadcastHandedOver, watchFileLuts } from '../folders/index.ts';
import { logMarks } from '../monitor/index.ts';
import {
  clearCachedMetadata,
  clearCachedThumbnailPaths,
  clearFileInfoDeletions,
  deleteDerivedFiles,
  deletePersistedFiles,
  deleteTrashEntriesByIds,
  getFileEntries,
  getManagedFolderAt,
  getTrashEntryAt,
  insertTrashEntry,
  inTransaction,
  moveRecords,
  removePersistedFolder,
  rootOf,
  type SeenFile,
  upsertPersistedFile,
} from '../store/index.ts';
import { getTrashDir } from './trashFolder.ts';

// What was done with a photo is stored under its path, and goes with it into the trash and back. Left behind, it
// would be applied to the next photo of that name: cameras begin again at 1.

/** The two paths of a photo that is brought to the trash or back, and its card as `foreignVolumesOf` names it. */
export type TrashPaths = Pick<TrashEntry, 'originalPath' | 'trashPath'> &
  Partial<Pick<TrashEntry, 'foreignVolume'>>;

/** Records that photos have left the library for the trash. */
export function recordTrashed(photos: ReadonlyMap<TrashPaths, SeenVersion>, deletedAt: number): void {
  const trashPaths = new Map(
    Array.from(photos.keys(), ({ originalPath, trashPath }) => [originalPath, trashPath]),
  );
  const filePaths = [...trashPaths.keys()];
  inTransaction(() => {
    clearCachedData(changedSinceListed(photos));
    moveRecords(trashPaths, 'the photos were deleted');
    // This also queues the deletion for the cloud sync.
    deletePersistedFiles(filePaths);
    for (const [paths, version] of photos) listInTrash(paths, version, deletedAt);
  });
}

/** Lists a photo in the trash. Marks and edits stay where they are, as with the newer version in its folder. */
export function listInTrash(paths: TrashPaths, version: SeenVersion, deletedAt: number): void {
  insertTrashEntry(entryOf(paths, version, deletedAt));
}

/** Puts photos back into the library. When their root is not in the library any more, only their marks return. */
export function recordRestored(entries: ReadonlyMap<TrashEntry, SeenVersion>): void {
  const oldPaths = new Map(
    Array.from(entries.keys(), ({ originalPath, trashPath }) => [trashPath, originalPath]),
  );
  inTransaction(() => {
    moveRecords(oldPaths, 'the photos came back from the trash');
    for (const [entry, { size, mtimeMs }] of entries) {
      const root = rootOf(entry.originalPath)?.folderPath;
      if (root) addToListing(entry.originalPath, { ...entry, fileSize: size }, mtimeMs, root);
    }
    clearFileInfoDeletions([...oldPaths.values()]);
    deleteTrashEntriesByIds(Array.from(entries.keys(), ({ id }) => id));
  });
}

/** Forgets files that were deleted from their folders: as if they had gone to the trash, and been deleted there. */
export function forgetDeleted(files: readonly SeenFile[]): Promise<void> {
  const photos = new Map(
    files.map(({ filePath, fileSize, mtime }): [TrashPaths, SeenVersion] => [
      { originalPath: filePath, trashPath: path.join(deletedFilesRoot(), randomUUID()) },
      { size: fileSize, mtimeMs: mtime },
    ]),
  );
  return forget(() => {
    recordTrashed(photos, Date.now());
    return Array.from(photos.keys()).flatMap(({ trashPath }) => getTrashEntryAt(trashPath) ?? []);
  });
}

/** Forgets files that were deleted from the trash. */
export const forgetTrashed = (entries: readonly TrashEntry[]): Promise<void> => forget(() => entries);

/** A virtual root, not on disk: deleted files are listed under it, so that removing it deletes all their records. */
const deletedFilesRoot = () => path.join(getTrashDir(), 'deleted');

/**
 * Forgets all that was stored for files, and deletes what was made from them. Windows are told of the LUTs that are gone:
 * they keep those of files that leave the listing, since these may come back.
 */
async function forget(findEntries: () => readonly TrashEntry[]): Promise<void> {
  const broadcastLutChanges = watchFileLuts();
  const why = 'the photos were deleted for good';
  const { sources, copies } = inTransaction(() => {
    const entries = findEntries();
    for (const entry of entries) addToListing(entry.trashPath, entry, entry.deletedAt, deletedFilesRoot());
    // Edited previews are named for the original paths.
    const oldPaths = new Map(entries.map(({ trashPath, originalPath }) => [trashPath, originalPath]));
    const pathBefore = (filePath: string) => oldPaths.get(filePath) ?? filePath;
    const { files, copies } = removePersistedFolder(deletedFilesRoot(), { pathBefore });
    deleteTrashEntriesByIds(entries.map(({ id }) => id));
    logMarks('dropped', { photos: entries.length, from: entries[0]?.originalPath ?? '', why });
    const sources = files.flatMap((file) => [file, { ...file, filePath: pathBefore(file.filePath) }]);
    return { sources, copies };
  });
  broadcastLutChanges();
  await broadcastHandedOver([...copies.keys()], copies, why);
  await deleteDerivedFiles(sources);
}

function changedSinceListed(photos: ReadonlyMap<TrashPaths, SeenVersion>): string[] {
  const filePaths = Array.from(photos.keys(), ({ originalPath }) => originalPath);
  const listed = new Map(getFileEntries(filePaths).map((file) => [file.filePath, file]));
  return Array.from(photos).flatMap(([{ originalPath }, version]) => {
    const seen = listed.get(originalPath);
    return seen && sameSourceVersion(version, seen.fileSize, seen.mtime) ? [] : [originalPath];
  });
}

function entryOf(
  { originalPath, trashPath, foreignVolume = null }: TrashPaths,
  { size }: SeenVersion,
  deletedAt: number,
) {
  const fileName = path.basename(originalPath);
  const { mediaType = 'still', codecType = '' } = mediaKindOf(extensionOf(fileName)) ?? {};
  return {
    originalPath,
    originalFolderPath: path.dirname(originalPath),
    trashPath,
    trashUnitId: path.basename(path.dirname(trashPath)),
    fileName,
    fileSize: size,
    mediaType,
    codecType,
    deletedAt,
    folderId: getManagedFolderAt(path.dirname(originalPath))?.folderId ?? null,
    foreignVolume,
  };
}

/** Lists a photo at one of its two paths. */
function addToListing(filePath: string, entry: TrashEntry, mtime: number, folderPath: string): void {
  const extension = extensionOf(entry.fileName);
  // No scan makes such a hash. So the next scan looks at the file, and names its kind for sure.
  const hash = `${entry.originalPath}_${entry.fileSize}_${mtime}`;
  upsertPersistedFile({ ...entry, ...mediaKindOf(extension), filePath, hash, mtime, extension, folderPath });
}

/** The cached metadata and thumbnails are those of earlier versions of the files. */
function clearCachedData(filePaths: readonly string[]): void {
  clearCachedMetadata(filePaths);
  clearCachedThumbnailPaths(filePaths);
}
