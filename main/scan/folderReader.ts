import { lettersOf } from '../../common/base/paths.ts';
import { ensureManagedFolderForPath, followRespelledFile } from '../folders/index.ts';
import { getManagedFoldersByPrefix } from '../store/index.ts';
import {
  type FoundFile,
  isSameVersion,
  type KnownFiles,
  meetFiles,
  missedByLetters,
  readKnownFiles,
} from './knownFiles.ts';
import type { FoundFiles } from './walkFolder.ts';

export type FolderReader = ReturnType<typeof folderReader>;

/**
 * Tells what is new in the folders of a root, after what is stored for a folder and its files has followed them there.
 * Only folders with news are looked at closely, and those that don't carry their marker yet.
 */
export function folderReader(root: string, known: KnownFiles, all: boolean) {
  const marked = new Set(getManagedFoldersByPrefix(root).map(({ folderPath }) => folderPath));
  const lookedAt = new Set<string>();
  const marking: Promise<unknown>[] = [];

  return { filesIn, allMarked: () => Promise.all(marking) };

  async function filesIn(found: FoundFiles): Promise<FoundFile[]> {
    const files = meetFiles(known, found, all);
    const hasNews = files.some(({ standing }) => standing !== 'same');
    if (await isListedAnew(found, hasNews)) {
      await readKnownFiles(known, found.folder, root);
      return meetFiles(known, found, all);
    }
    return hasNews ? followRespelled(files, found.folder) : files;
  }

  /** Whether the folder has come here from another place, or is in the place of another. */
  async function isListedAnew({ folder, isMarked, names }: FoundFiles, hasNews: boolean): Promise<boolean> {
    const wasMarked = marked.has(folder);
    const isSettled = isMarked && wasMarked && !hasNews;
    if (isSettled || lookedAt.has(folder) || names.length === 0) return false;
    lookedAt.add(folder);
    const following = ensureManagedFolderForPath(folder, root);
    if (isMarked || wasMarked) return following;
    // Without a marker, now or before, it can be neither. It gets one meanwhile.
    marking.push(following.catch(tellUnmarked));
    return false;
  }

  /** What is stored for a file follows it, too, when only the spelling of its name has changed. */
  async function followRespelled(files: FoundFile[], folder: string): Promise<FoundFile[]> {
    const missed = missedByLetters(known, folder);
    if (missed.size === 0) return files;
    const followed: FoundFile[] = [];
    for (const file of files) {
      const before = file.standing === 'new' && missed.get(lettersOf(file.fileName));
      const isAnother =
        before &&
        (await followRespelledFile(before.filePath, file.filePath, root)) &&
        !isSameVersion(before, file);
      followed.push(isAnother ? { ...file, standing: 'changed' } : file);
    }
    return followed;
  }
}

function tellUnmarked(error: unknown): void {
  console.error('[scan] a folder could not be marked:', error);
}
