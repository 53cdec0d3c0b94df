import { hasPathPrefix } from '../../../common/base/paths.ts';
import type { FolderMove } from '../../../common/library/folders.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { AcquisitionStatus } from '../list/index.ts';
import { PathMap } from '../pathMap.ts';
import { withoutPaths } from '../pathSet.ts';
import { isSecondaryWindow } from '../secondaryWindow.ts';
import { changeFilePaths } from './filePaths.ts';
import { type FilePathIndex, filterIndexedFiles, indexFiles } from './indexedFiles.ts';
import { withMovedFolder } from './movedFolder.ts';
import { withoutFolder } from './removedFolder.ts';
import { NOTHING_SELECTED } from './selection.ts';
import type { Slice } from './slice.ts';

/** The library as it was when the window asked for it. */
export interface PersistedLibrary {
  files: readonly FileEntry[];
  folders: readonly string[];
  fileMetadata: PathMap<FileMetadata>;
  thumbPaths: PathMap<string>;
  thumbsPreRotated: PathMap<boolean>;
  acquisitionStatuses: PathMap<AcquisitionStatus>;
}

export interface FileList {
  /** In the order in which they came. */
  files: readonly FileEntry[];
  /** Where each of the `files` stands among them. New ones are added in place. */
  filePathIndex: FilePathIndex;
  /** Registered root folders, in the user's order. */
  currentFolders: readonly string[];
  /** Whether each root folder can be reached, as last reported. */
  folderOnlineStatus: PathMap<boolean>;

  addFiles: (files: readonly FileEntry[]) => void;
  removeFiles: (filePaths: readonly string[]) => void;
  addFolders: (folderPaths: readonly string[]) => void;
  reorderFolders: (folderPaths: readonly string[]) => void;
  removeFolder: (folderPath: string) => void;
  /** Follows a folder that was found again under another path. */
  moveFolder: (move: FolderMove) => void;
  setFilesOfflineByFolder: (folderPath: string) => void;
  setFilesOnlineByFolder: (folderPath: string) => void;
  restorePersistedState: (library: PersistedLibrary) => void;
}

export const fileList: Slice<FileList> = (set, get) => {
  const setOffline = (folderPath: string, isOffline: boolean) =>
    set(({ files, folderOnlineStatus }) => {
      const isToChange = (file: FileEntry) =>
        (file.isOffline ?? false) !== isOffline && hasPathPrefix(file.filePath, folderPath);
      return {
        folderOnlineStatus: folderOnlineStatus.with([[folderPath, !isOffline]]),
        files: files.some(isToChange)
          ? files.map((file) => (isToChange(file) ? { ...file, isOffline } : file))
          : files,
      };
    });

  return {
    files: [],
    filePathIndex: new Map(),
    currentFolders: [],
    folderOnlineStatus: new PathMap(),

    addFiles(found) {
      const { files, filePathIndex } = get();
      const latest = new Map(found.map((file) => [file.filePath, file]));
      // Another program may have saved a known file again.
      const news = [...latest.values()].filter(
        ({ filePath, fileSize }) => files[filePathIndex.get(filePath) ?? -1]?.fileSize !== fileSize,
      );
      if (news.length === 0) return;
      const current = files.slice();
      for (const file of news) {
        const position = filePathIndex.get(file.filePath) ?? current.length;
        current[position] = { ...current[position], ...file };
        filePathIndex.set(file.filePath, position);
      }
      set({ files: current });
    },

    removeFiles(filePaths) {
      const removed = new Set(filePaths);
      const forgotten = new Set(filePaths);
      // The preview window may go on showing a photo that was put in the trash.
      if (isSecondaryWindow()) forgotten.delete(get().resolveVariantSourcePath(get().stillPreviewPath));
      set((state) => ({
        ...filterIndexedFiles(state, (file) => !removed.has(file.filePath)),
        ...changeFilePaths(
          state,
          (map) => map.without(forgotten),
          (paths) => withoutPaths(paths, forgotten),
        ),
        // The library keeps the LUTs of files that may come back.
        fileLuts: state.fileLuts,
        ...(state.selectedFile &&
          removed.has(state.selectedFile.filePath) && { selectedFile: null, selectedMetadata: null }),
      }));
    },

    addFolders: (folderPaths) =>
      set(({ currentFolders }) => {
        const added = folderPaths.filter((folderPath) => !currentFolders.includes(folderPath));
        return added.length > 0 ? { currentFolders: [...currentFolders, ...new Set(added)] } : {};
      }),
    reorderFolders: (currentFolders) => set({ currentFolders }),
    removeFolder: (folderPath) => set((state) => withoutFolder(state, folderPath)),
    moveFolder: (move) => set((state) => withMovedFolder(state, move)),
    setFilesOfflineByFolder: (folderPath) => setOffline(folderPath, true),
    setFilesOnlineByFolder: (folderPath) => setOffline(folderPath, false),

    restorePersistedState: (library) =>
      set({
        ...indexFiles(library.files),
        currentFolders: library.folders,
        fileMetadataMap: library.fileMetadata,
        thumbPathMap: library.thumbPaths,
        thumbPreRotatedMap: library.thumbsPreRotated,
        metadataStatusMap: new PathMap(),
        acquisitionStatusMap: library.acquisitionStatuses,
        scanWarnings: [],
        pendingRecoveryFolders: [],
        recoveryMessage: null,
        ...NOTHING_SELECTED,
        activeFolder: null,
      }),
  };
};
