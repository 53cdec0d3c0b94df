import { useMemo } from 'react';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import {
  type FileStore,
  getFilteredFiles,
  getMetadataFolderProgress,
  useFileStore,
  useThrottledSelector,
} from '../../state/index.ts';
import { countFiles, type FileCounts, folderTree } from './folderTree.ts';

/** The registered folders and what is in them. The counts follow the filters, whichever folder is shown. */
export function useFolders() {
  const roots = useFileStore((state) => state.currentFolders);
  const { all, passing, ...counts } = useThrottledSelector(folderCounts);
  const folders = useMemo(() => folderTree(roots, all, passing), [roots, all, passing]);
  return { roots, folders, ...counts };
}

function folderCounts(state: FileStore) {
  const { files } = state;
  const filtered = getFilteredFiles({ ...state, activeFolder: null });
  return {
    all: countsOf(files),
    passing: countsOf(filtered),
    total: files.length,
    filtered: filtered.length,
    progress: getMetadataFolderProgress(state),
  };
}

const counted = new WeakMap<readonly FileEntry[], FileCounts>();

function countsOf(files: readonly FileEntry[]): FileCounts {
  const counts = counted.get(files) ?? countFiles(files);
  counted.set(files, counts);
  return counts;
}
