import { randomUUID } from 'node:crypto';
import type { Stats } from 'node:fs';
import path from 'node:path';
import type { FileEntry } from '../../common/library/mediaFile.ts';
import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import {
  clearCachedMetadata,
  clearCachedThumbnailPaths,
  clearFileInfoDeletions,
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
  type SourceOfDerivedFiles,
  upsertPersistedFile,
} from '../store/index.ts';
import { getTrashDir } from './trashFolder.ts';

// What was done with a photo is stored under its path, and goes with it into the trash and back. Left behind, it
// would be applied to the next photo of that name: cameras begin again at 1.

/** The two paths of a photo that is brought to the trash or back. */
export type TrashPaths = Pick<TrashEntry, 'originalPath' | 'trashPath'>;

export type Version = Pick<Stats, 'size' | 'mtimeMs'>;

/** Records that photos have left the library for the trash. `foreignVolumes` is the answer of `foreignVolumesOf`. */
export function recordTrashed(
  photos: ReadonlyMap<TrashPaths, Version>,
  deletedAt: number,
  foreignVolumes: ReadonlyMap<string, string> = new Map(),
): void {
  const trashPaths = new Map(
    Array.from(photos.keys(), ({ originalPath, trashPath }) => [originalPath, trashPath]),
  );
  const filePaths = [...trashPaths.keys()];
  inTransaction(() => {
    clearCachedData(changedSinceListed(photos));
    moveRecords(trashPaths);
    // This also queues the deletion for the cloud sync.
    deletePersistedFiles(filePaths);
    for (const [paths, version] of photos) {
      const root = rootOf(paths.originalPath)?.folderPath ?? '';
      insertTrashEntry(entryOf(paths, version, deletedAt, foreignVolumes.get(root)));
    }
  });
}

/** Lists an old version of a photo in the trash. Marks and edits stay with the newer version in its folder. */
export function listInTrash(paths: TrashPaths, version: Version, deletedAt: number): void {
  insertTrashEntry(entryOf(paths, version, deletedAt));
}

/** Puts photos back into the library. When their root is not in the library any more, only their marks return. */
export function recordRestored(entries: ReadonlyMap<TrashEntry, Version>): void {
  const oldPaths = new Map(
    Array.from(entries.keys(), ({ originalPath, trashPath }) => [trashPath, originalPath]),
  );
  inTransaction(() => {
    moveRecords(oldPaths);
    for (const [entry, { size, mtimeMs }] of entries) {
      const root = rootOf(entry.originalPath)?.folderPath;
      if (root) addToListing(entry.originalPath, { ...entry, fileSize: size }, mtimeMs, root);
    }
    clearFileInfoDeletions([...oldPaths.values()]);
    deleteTrashEntriesByIds(Array.from(entries.keys(), ({ id }) => id));
  });
}

/** A virtual root, not on disk: deleted files are listed under it, so that removing it deletes all their records. */
const deletedFilesRoot = () => path.join(getTrashDir(), 'deleted');

export type SeenFile = Pick<FileEntry, 'filePath' | 'fileSize' | 'mtime'>;

/** Forgets files that were deleted from their folders: as if they had gone to the trash, and been deleted there. */
export function forgetDeleted(files: readonly SeenFile[]): SourceOfDerivedFiles[] {
  const photos = new Map(
    files.map(({ filePath, fileSize, mtime }): [TrashPaths, Version] => [
      { originalPath: filePath, trashPath: path.join(deletedFilesRoot(), randomUUID()) },
      { size: fileSize, mtimeMs: mtime },
    ]),
  );
  return inTransaction(() => {
    recordTrashed(photos, Date.now());
    return forgetTrashed(
      Array.from(photos.keys()).flatMap(({ trashPath }) => getTrashEntryAt(trashPath) ?? []),
    );
  });
}

/** Forgets files that were deleted from the trash, and all that was stored for them. Answers what was made from them. */
export function forgetTrashed(entries: readonly TrashEntry[]): SourceOfDerivedFiles[] {
  return inTransaction(() => {
    const root = deletedFilesRoot();
    for (const entry of entries) addToListing(entry.trashPath, entry, entry.deletedAt, root);
    const { files } = removePersistedFolder(root);
    deleteTrashEntriesByIds(entries.map(({ id }) => id));
    // Edited previews are named for the original paths.
    const oldPaths = new Map(entries.map(({ trashPath, originalPath }) => [trashPath, originalPath]));
    return files.flatMap((file) => [file, { ...file, filePath: oldPaths.get(file.filePath) ?? '' }]);
  });
}

function changedSinceListed(photos: ReadonlyMap<TrashPaths, Version>): string[] {
  const filePaths = Array.from(photos.keys(), ({ originalPath }) => originalPath);
  const listed = new Map(getFileEntries(filePaths).map((file) => [file.filePath, file]));
  return Array.from(photos).flatMap(([{ originalPath }, version]) => {
    const seen = listed.get(originalPath);
    return seen && sameSourceVersion(version, seen.fileSize, seen.mtime) ? [] : [originalPath];
  });
}

function entryOf(
  { originalPath, trashPath }: TrashPaths,
  { size }: Version,
  deletedAt: number,
  foreignVolume: string | null = null,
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
  const { originalPath, fileName, fileSize, codecType, mediaType } = entry;
  const extension = extensionOf(fileName);
  const kind = { codecType, mediaType, ...mediaKindOf(extension) };
  // No scan makes such a hash. So the next scan looks at the file, and names its kind for sure.
  const hash = `${originalPath}_${fileSize}_${mtime}`;
  upsertPersistedFile({
    filePath,
    hash,
    fileName,
    fileSize,
    mtime,
    extension,
    ...kind,
    folderPath,
  });
}

/** The cached metadata and thumbnails are those of earlier versions of the files. */
function clearCachedData(filePaths: readonly string[]): void {
  clearCachedMetadata(filePaths);
  clearCachedThumbnailPaths(filePaths);
}
