import { lstat } from 'node:fs/promises';
import { chunk } from 'es-toolkit';
import { hasErrorCode } from '../../common/base/errors.ts';
import { foldName } from '../../common/base/paths.ts';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import { isSameVersion } from '../../common/library/sameSourceVersion.ts';
import {
  ensureManagedFolderForPath,
  followRespelledFile,
  isKnownFolder,
  isNamedByCard,
} from '../folders/index.ts';
import { getManagedFoldersByPrefix } from '../store/index.ts';
import { askDisk } from '../volumes/index.ts';
import {
  compareWithKnown,
  type FoundFile,
  type KnownFiles,
  missingByFoldedName,
  readKnownFiles,
} from './knownFiles.ts';
import type { FoundFiles } from './walkFolder.ts';

export type FolderReader = ReturnType<typeof folderReader>;

/**
 * Finds the new and changed files in the folders of a root, after moving the stored records of folders that were moved
 * or renamed. A folder's marker is only checked when the folder has changes or no marker yet, or when a copy in
 * this root may look the same.
 */
export function folderReader(root: string, known: KnownFiles, all: boolean) {
  let marked = markedFoldersIn(root);
  // On a write-protected disk, no folder has a marker. These are known from the start of the scan: a folder that comes along
  // with another one later gets its marker when it is met.
  const namedByCard = new Set(
    getManagedFoldersByPrefix(root)
      .filter(isNamedByCard)
      .map(({ folderPath }) => folderPath),
  );
  const copied = copiedInside(root);
  const lookedAt = new Set<string>();
  const marking: Promise<unknown>[] = [];
  // The files of one folder come in several parts, which share one check.
  const checking = new SingleFlight<boolean>();

  return { filesIn, confirm, allMarked: () => Promise.all(marking) };

  /**
   * The files that `filesIn` has answered, as they are now. Null when another folder has come to the path since: what is
   * stored there is not for these files.
   */
  async function confirm(found: FoundFiles, files: FoundFile[]): Promise<FoundFile[] | null> {
    // In a new root, nothing is stored for any folder but the root itself, so there is nothing to be mistaken for.
    if (files.length === 0 || (marked.size <= 1 && !marked.has(found.folder))) return files;
    if (!(await checking.run(found.folder, () => isStillKnown(found.folder, root)))) return null;
    const looks = chunk(files, LOOKS_AT_ONCE).map((some) => lookAgain(found.folder, some));
    return (await Promise.all(looks)).flat();
  }

  async function filesIn(found: FoundFiles): Promise<FoundFile[]> {
    const files = compareWithKnown(known, found, all);
    const hasChanges = files.some(({ state }) => state !== 'same');
    if (await followIfMoved(found, hasChanges)) {
      // The subfolders have come with the folder, and others may have taken their old places.
      marked = markedFoldersIn(root);
      await readKnownFiles(known, found.folder, root);
      // The folder may come from a disk that writes accents differently.
      return trackRespelledFiles(compareWithKnown(known, found, all), found.folder);
    }
    return hasChanges ? trackRespelledFiles(files, found.folder) : files;
  }

  /**
   * Has the stored records of a moved folder follow it. Answers whether the folder was moved here from another path, or
   * has replaced another folder at this path.
   */
  async function followIfMoved(
    { folder, isMarked, names }: FoundFiles,
    hasChanges: boolean,
  ): Promise<boolean> {
    const wasMarked = marked.has(folder);
    if (lookedAt.has(folder) || names.length === 0) return false;
    const looksSettled = wasMarked && !hasChanges && (isMarked || namedByCard.has(folder));
    if (looksSettled && (!copied.has(folder) || (isMarked && (await isKnownFolder(folder))))) return false;
    lookedAt.add(folder);
    const following = ensureManagedFolderForPath(folder, root);
    if (isMarked || wasMarked) return following;
    // A folder that never had a marker is new. Its marker is written in the background.
    marking.push(following.catch(logMarkerFailure));
    // What was listed here may have left with another folder.
    return marked.size > 0 && known.has(folder);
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

/**
 * Whether a folder is still the one whose files were read. An unexpected marker doesn't disprove that: another computer
 * may have written it, or the scan has not checked the folder yet.
 */
const isStillKnown = async (folder: string, root: string): Promise<boolean> =>
  (await isKnownFolder(folder)) || !(await ensureManagedFolderForPath(folder, root));

/** Enough to ask the disk seldom, and few enough for a slow one. */
const LOOKS_AT_ONCE = 10;

/**
 * Looks at new and changed files once more, and leaves out those that are gone: a file that has just taken another's
 * name could otherwise get its marks.
 */
const lookAgain = (folder: string, files: readonly FoundFile[]): Promise<FoundFile[]> =>
  askDisk(folder, async () => {
    const present: FoundFile[] = [];
    for (const file of files) present.push(...(file.state === 'same' ? [file] : await asItIs(file)));
    return present;
  }).catch(() => [...files]);

const asItIs = (file: FoundFile): Promise<FoundFile[]> =>
  lstat(file.filePath).then(
    ({ size, mtimeMs }) => [{ ...file, fileSize: size, mtime: mtimeMs }],
    (error) => (hasErrorCode(error, 'ENOENT', 'ENOTDIR') ? [] : [file]),
  );

const markedFoldersIn = (root: string) =>
  new Set(getManagedFoldersByPrefix(root).map(({ folderPath }) => folderPath));

/**
 * The folders that have copies in the same root, and these copies. If they exchange their names, no file looks changed,
 * so only their markers tell.
 */
function copiedInside(root: string): ReadonlySet<string> {
  const folders = getManagedFoldersByPrefix(root);
  const ofOneOrigin = Map.groupBy(folders, ({ folderId, copyOf }) => copyOf ?? folderId).values();
  const copied = [...ofOneOrigin].filter(({ length }) => length > 1).flat();
  return new Set(copied.map(({ folderPath }) => folderPath));
}

function logMarkerFailure(error: unknown): void {
  console.error('[scan] a folder could not be marked:', error);
}
