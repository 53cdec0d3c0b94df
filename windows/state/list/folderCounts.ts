import type { FileEntry } from '../../../common/mediaFile.ts';
import type { FileListInputs } from './fileListInputs.ts';
import { getFilteredFiles } from './filteredFiles.ts';
import { rootFolderFinder } from './folderPaths.ts';
import { createMemory } from './memory.ts';

export interface FolderCount {
  total: number;
  /** Those that pass the filters, whichever folder is chosen. */
  filtered: number;
}

const countsByRoot = createMemory<ReadonlyMap<string | null, number>>();
const counts = createMemory<ReadonlyMap<string, FolderCount>>();

/** The number of files in each root folder. */
export function getFolderCounts(
  state: FileListInputs & { currentFolders: readonly string[] },
): ReadonlyMap<string, FolderCount> {
  const { currentFolders } = state;
  const total = countByRoot(state.files, currentFolders);
  const filtered = countByRoot(getFilteredFiles({ ...state, activeFolder: null }), currentFolders);
  return counts(
    [currentFolders, total, filtered],
    () =>
      new Map(
        currentFolders.map((folder) => [
          folder,
          { total: total.get(folder) ?? 0, filtered: filtered.get(folder) ?? 0 },
        ]),
      ),
  );
}

function countByRoot(files: readonly FileEntry[], folders: readonly string[]) {
  return countsByRoot([files, folders], () => {
    const rootFolderOf = rootFolderFinder(folders);
    const countOf = new Map<string | null, number>();
    for (const { filePath } of files) {
      const root = rootFolderOf(filePath);
      countOf.set(root, (countOf.get(root) ?? 0) + 1);
    }
    return countOf;
  });
}
