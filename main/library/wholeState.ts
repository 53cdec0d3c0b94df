import { hasPathPrefix } from '../../common/base/paths.ts';
import type { PersistedState } from '../../common/library/libraryLoad.ts';
import type { FileEntry } from '../../common/library/mediaFile.ts';
import type { RootState } from '../folders/index.ts';
import {
  getAllColorLabels,
  getAllCustomTagAssignments,
  getAllRatings,
  getMaxMtimeForFolder,
  getPersistedFilesWithMetadata,
  getPersistedFolders,
  type PersistedFileWithMetadata,
} from '../store/index.ts';
import { readOtherRecords } from './libraryRecords.ts';
import { metadataForWindows } from './metadata.ts';

/** The library with all metadata. Every record is parsed, so this is for a library that was just emptied. */
export function readWholeState(roots: RootState[]): PersistedState {
  const files = getPersistedFilesWithMetadata();
  const offline = roots.filter(({ isOnline }) => !isOnline).map(({ folderPath }) => folderPath);
  return {
    folders: roots.map(({ folderPath }) => folderPath),
    files: files.map((file) => fileEntryOf(file, offline)),
    metadataMap: metadataForWindows(files.map(({ filePath, metadata }) => [filePath, metadata])),
    foldersNeedingScan: foldersNeedingScan(offline),
    ...readOtherRecords(),
    ratings: getAllRatings(),
    colorLabels: getAllColorLabels(),
    customTags: getAllCustomTagAssignments(),
    thumbPathMap: Object.fromEntries(
      files.flatMap(({ filePath, thumbPath }) => (thumbPath ? [[filePath, thumbPath]] : [])),
    ),
    scrubReadyMap: Object.fromEntries(
      files.filter(({ scrubReady }) => scrubReady === 1).map(({ filePath }) => [filePath, true]),
    ),
  };
}

function fileEntryOf(file: PersistedFileWithMetadata, offline: string[]): FileEntry {
  const { filePath, fileName, fileSize, mtime, extension, codecType, mediaType } = file;
  const isOffline = offline.some((root) => hasPathPrefix(filePath, root));
  return {
    filePath,
    fileName,
    fileSize,
    mtime,
    extension,
    codecType,
    mediaType: mediaType || 'movie',
    isOffline,
  };
}

/** The roots within reach that were never scanned, or hold a file that is newer than their last scan. */
function foldersNeedingScan(offline: string[]): string[] {
  return getPersistedFolders()
    .filter(({ folderPath }) => !offline.includes(folderPath))
    .filter(
      ({ folderPath, lastScannedAt }) =>
        !lastScannedAt || (getMaxMtimeForFolder(folderPath) ?? 0) > lastScannedAt,
    )
    .map(({ folderPath }) => folderPath);
}
