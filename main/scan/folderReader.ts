import { foldName } from '../../common/base/paths.ts';
import { ensureManagedFolderForPath, followRespelledFile } from '../folders/index.ts';
import { getManagedFoldersByPrefix } from '../store/index.ts';
import {
  compareWithKnown,
  type FoundFile,
  isSameVersion,
  type KnownFiles,
  missingByFoldedName,
  readKnownFiles,
} from './knownFiles.ts';
import type { FoundFiles } from './walkFolder.ts';

export type FolderReader = ReturnType<typeof folderReader>;

/**
 * Finds the new and changed files in the folders of a root, after moving the stored records of folders that were
 * moved or renamed. A folder's marker is only checked when the folder has changes or no marker yet.
 */
export function folderReader(root: string, known: KnownFiles, all: boolean) {
  let marked = markedFoldersIn(root);
  const lookedAt = new Set<string>();
  const marking: Promise<unknown>[] = [];

  return { filesIn, allMarked: () => Promise.all(marking) };

  async function filesIn(found: FoundFiles): Promise<FoundFile[]> {
    const files = compareWithKnown(known, found, all);
    const hasChanges = files.some(({ state }) => state !== 'same');
    if (await wasMovedOrReplaced(found, hasChanges)) {
      // Its subfolders have come with it. Others may have taken their places meanwhile.
      marked = markedFoldersIn(root);
      await readKnownFiles(known, found.folder, root);
      // Another disk may write accents differently.
      return trackRespelledFiles(compareWithKnown(known, found, all), found.folder);
    }
    return hasChanges ? trackRespelledFiles(files, found.folder) : files;
  }

  /** Whether the folder was moved here from another path, or has replaced another folder at this path. */
  async function wasMovedOrReplaced(
    { folder, isMarked, names }: FoundFiles,
    hasChanges: boolean,
  ): Promise<boolean> {
    const wasMarked = marked.has(folder);
    const isSettled = isMarked && wasMarked && !hasChanges;
    if (isSettled || lookedAt.has(folder) || names.length === 0) return false;
    lookedAt.add(folder);
    const following = ensureManagedFolderForPath(folder, root);
    if (isMarked || wasMarked) return following;
    // A folder that never had a marker is new. Its marker is written in the background.
    marking.push(following.catch(logMarkerFailure));
    return false;
  }

  /** Moves a file's stored records when only the spelling of its name has changed. */
  async function trackRespelledFiles(files: FoundFile[], folder: string): Promise<FoundFile[]> {
    const missing = missingByFoldedName(known, folder);
    if (missing.size === 0) return files;
    const followed: FoundFile[] = [];
    for (const file of files) {
      const before = file.state === 'new' && missing.get(foldName(file.fileName));
      const isAnother =
        before &&
        (await followRespelledFile(before.filePath, file.filePath, root)) &&
        !isSameVersion(before, file);
      followed.push(isAnother ? { ...file, state: 'changed' } : file);
    }
    return followed;
  }
}

const markedFoldersIn = (root: string) =>
  new Set(getManagedFoldersByPrefix(root).map(({ folderPath }) => folderPath));

function logMarkerFailure(error: unknown): void {
  console.error('[scan] a folder could not be marked:', error);
}
