// Bursts, and counts of what was read, are kept by folder: while metadata arrives, it changes in few folders at a time, and
// nothing is computed again for the others.
import { createMemoizer, haveSameItems } from '../../../common/base/memoize.ts';
import { folderOf } from '../../../common/base/paths.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { pickFiles } from './fileArrays.ts';
import type { Lookup, PathSet } from './lookup.ts';

type Files = readonly FileEntry[];

/** The files of a list that lie in the same folder. */
interface FolderInList {
  files: Files;
  /** Where each of them stands in the list. */
  indexes: readonly number[];
}

/** Reading the folders from the paths each time would take longer than all else. */
const folders = new WeakMap<FileEntry, string>();

function folderOfFile(file: FileEntry): string {
  const known = folders.get(file);
  if (known !== undefined) return known;
  const folder = folderOf(file.filePath);
  folders.set(file, folder);
  return folder;
}

/**
 * Makes a function that divides a list by folders. As long as the files of a folder stay the same, they come in the very
 * same array, also when other files have changed.
 */
export function createFolderDivider() {
  const divided = createMemoizer<readonly FolderInList[]>();
  let last = new Map<string | undefined, FolderInList>();

  return (files: Files): readonly FolderInList[] =>
    divided([files], () => {
      const names = files.map(folderOfFile);
      const parts = Map.groupBy(files.keys(), (index) => names[index]);
      last = new Map(
        Array.from(parts, ([folder, indexes]) => {
          const now = pickFiles(files, indexes);
          const before = last.get(folder)?.files ?? [];
          return [folder, { files: haveSameItems(before, now) ? before : now, indexes }];
        }),
      );
      return [...last.values()];
    });
}

/** Makes a function that memoizes a result for the files of each folder. */
export function createFolderMemoizer<Result>() {
  const memoized = new WeakMap<Files, { from: readonly unknown[]; result: Result }>();
  return (
    files: Files,
    lookups: readonly (PathSet & Pick<Lookup<unknown>, 'folderOf'>)[],
    compute: () => Result,
  ): Result => {
    const path = files[0]?.filePath ?? '';
    const from = lookups.map((lookup) => (lookup.folderOf ? lookup.folderOf(path) : lookup));
    const known = memoized.get(files);
    if (known && haveSameItems(known.from, from)) return known.result;
    const result = compute();
    memoized.set(files, { from, result });
    return result;
  };
}
