import type { FileIndexEntry } from '../../common/library/fileIndex.ts';
import type { FolderMove } from '../../common/library/folders.ts';
import type { FolderLabelMap, LibraryRecords, PersistedState } from '../../common/library/libraryLoad.ts';
import { receiveManifest } from '../../common/library/packedManifest.ts';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import type { TimeOverride } from '../../common/metadata/timeOverride.ts';
import { event, packedRequest, request } from './kinds.ts';

/** Maps go by file path and hold only the files of which something is known. */
export const library = {
  loadPersistedState: request<[], PersistedState>('load-persisted-state'),
  loadPersistedManifest: packedRequest('load-persisted-manifest', receiveManifest),
  getLibraryRecords: request<[], LibraryRecords>('get-library-records'),
  getMetadataBatch: request<[filePaths: string[]], Record<string, FileMetadata>>('get-metadata-batch'),
  getFileIndexBatch: request<[filePaths: string[]], FileIndexEntry[]>('get-file-index-batch'),

  getTimeOverrides: request<[filePaths: string[]], Record<string, TimeOverride>>('get-time-overrides'),
  setTimeOverrides: request<[entries: Omit<TimeOverride, 'updatedAt'>[]], void>('set-time-overrides'),
  clearTimeOverrides: request<[filePaths: string[]], void>('clear-time-overrides'),

  persistFolderAdd: request<[folderPath: string], void>('persist-folder-add'),
  persistFolderRemove: request<[folderPath: string], void>('persist-folder-remove'),
  getFolderLabels: request<[], FolderLabelMap>('get-folder-labels'),
  saveFolderLabels: request<[labels: FolderLabelMap], void>('save-folder-labels'),
  saveFolderOrder: request<[folderPaths: string[]], void>('save-folder-order'),

  /** Answers the paths of the files that were forgotten. */
  purgeMissingFiles: request<[], string[]>('purge-missing-files'),
  clearPersistedState: request<[], void>('clear-persisted-state'),
  clearCache: request<[], void>('clear-cache'),

  onVolumeStatusChanged: event<{ folderPath: string; isOnline: boolean }>('volume-status-changed'),
  /** Comes again and again while what is stored for the files of a root follows them to another place. */
  onRootMoving: event<{ folderPath: string; count: number; total: number }>('root-moving'),
  onFolderPathUpdated: event<FolderMove>('folder-path-updated'),
};
