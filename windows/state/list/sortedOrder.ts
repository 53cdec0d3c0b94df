import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { indexesByPath } from './fileArrays.ts';
import type { Lookup } from './lookup.ts';

/** Indexes of files in their list. */
export type Indexes = readonly number[];

interface Sorting<Key> {
  files: readonly FileEntry[];
  /** Sortings of the same name have the same keys and direction. */
  name: string;
  direction: 1 | -1;
  keyOf: (file: FileEntry) => Key;
  /** What the keys are read from, unless they stand in the file entries. */
  lookup?: Lookup<unknown>;
}

interface Sorted<Key> extends Sorting<Key> {
  /** Each file's key is read once, not at every comparison. */
  keys: Key[];
  order: Indexes;
  indexByPath?: Map<string, number>;
}

/**
 * Makes a function that sorts files. Files with equal keys keep their order, in both directions. While files are found or
 * their metadata arrives, the list changes ten times a second: only the files that were appended to it, or have new keys,
 * are put into their places then.
 */
export function createSorter<Key>(compareKeys: (a: Key, b: Key) => number, noKey: Key) {
  let last: Sorted<Key> | undefined;

  return (sorting: Sorting<Key>): Indexes => {
    const { files, direction, keyOf } = sorting;
    const comparing = (keys: readonly Key[]) => (a: number, b: number) =>
      direction * compareKeys(keys[a] ?? noKey, keys[b] ?? noKey) || a - b;
    const changed = last && pathsToReadAgain(last, sorting);

    if (last && changed) {
      Object.assign(last, sorting);
      const added = readFurtherKeys(last);
      const moved = [...added, ...updateKeys(last, changed)];
      if (moved.length > 0) last.order = reinsert(last.order.concat(added), moved, comparing(last.keys));
    } else {
      const keys = files.map(keyOf);
      last = { ...sorting, keys, order: keys.map((_, index) => index).sort(comparing(keys)) };
    }
    return last.order;
  };
}

/** The paths whose keys may differ from those of the last sorting; undefined when all files must be sorted anew. */
function pathsToReadAgain<Key>(last: Sorting<Key>, { files, name, lookup }: Sorting<Key>) {
  const replaced = name === last.name && replacedPaths(files, last.files);
  const changed = lookup ? lookup.changedSince?.(last.lookup) : [];
  return replaced && changed && [...replaced, ...changed];
}

/** The paths whose entries have changed since an earlier list. Undefined unless this one begins with the same paths. */
function replacedPaths(
  files: readonly FileEntry[],
  earlier: readonly FileEntry[],
): readonly string[] | undefined {
  if (files === earlier) return [];
  const replaced: string[] = [];
  const areThere = earlier.every((file, index) => {
    const now = files[index];
    if (now !== file) replaced.push(file.filePath);
    return now?.filePath === file.filePath;
  });
  return areThere ? replaced : undefined;
}

/** Reads the keys of the files that were appended to the list. Answers their indexes. */
function readFurtherKeys<Key>({ files, keys, keyOf, indexByPath }: Sorted<Key>): number[] {
  return files.slice(keys.length).map((file) => {
    const index = keys.push(keyOf(file)) - 1;
    indexByPath?.set(file.filePath, index);
    return index;
  });
}

/** Reads the keys of some files again. Answers the indexes of those that have changed. */
function updateKeys<Key>(sorted: Sorted<Key>, paths: Iterable<string>): number[] {
  const { files, keys, keyOf } = sorted;
  sorted.indexByPath ??= indexesByPath(files);
  const changed: number[] = [];
  for (const path of paths) {
    const index = sorted.indexByPath.get(path) ?? -1;
    const file = files[index];
    if (!file) continue;
    const key = keyOf(file);
    if (key !== keys[index]) changed.push(index);
    keys[index] = key;
  }
  return changed;
}

/** Takes some indexes out of an order, and puts each back where it belongs now. */
function reinsert(order: number[], moved: number[], compare: (a: number, b: number) => number): Indexes {
  const isMoved = new Uint8Array(order.length);
  for (const index of moved) isMoved[index] = 1;

  let end = 0;
  for (const index of order) if (!isMoved[index]) order[end++] = index;
  // Filled from the back, so that each index that stays is shifted only once.
  let free = order.length;
  for (const index of moved.sort(compare).reverse()) {
    const at = firstAfter(index, order, end, compare);
    while (end > at) order[--free] = order[--end] ?? 0;
    order[--free] = index;
  }
  return order;
}

/** A binary search among the first `end` of an order. */
function firstAfter(index: number, order: Indexes, end: number, compare: (a: number, b: number) => number) {
  let low = 0;
  let high = end;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (compare(order[middle] ?? 0, index) < 0) low = middle + 1;
    else high = middle;
  }
  return low;
}
