import type { FileEntry } from '../../../common/library/mediaFile.ts';

type Files = readonly FileEntry[];

/** A reused buffer: growing a new long array takes longer than testing its files. */
const scratch: FileEntry[] = [];

/** The files that pass, in their order; the same list when all do. */
export function selectFiles(files: Files, passes: (file: FileEntry) => boolean): Files {
  let count = 0;
  for (const file of files) if (passes(file)) scratch[count++] = file;
  return count === files.length ? files : scratch.slice(0, count);
}

/** The list with other entries, or none, in the place of some of its files; the same list when all stay. */
export function replaceFiles(
  files: Files,
  replacementFor: (file: FileEntry, index: number) => readonly FileEntry[] | undefined,
): Files {
  let count = 0;
  let allStay = true;
  files.forEach((file, index) => {
    const replacement = replacementFor(file, index);
    if (replacement) {
      allStay = false;
      for (const entry of replacement) scratch[count++] = entry;
    } else scratch[count++] = file;
  });
  return allStay ? files : scratch.slice(0, count);
}

/** The files at the given indexes, skipping holes. */
export function pickFiles(files: readonly (FileEntry | undefined)[], indexes: readonly number[]): Files {
  let count = 0;
  for (const index of indexes) {
    const file = files[index];
    // A test for truth would load each file from memory, which takes most of the time.
    if (file !== undefined) scratch[count++] = file;
  }
  return scratch.slice(0, count);
}

/** Where each file stands in a list. */
export function indexesByPath(files: Files): Map<string, number> {
  const indexes = new Map<string, number>();
  files.forEach(({ filePath }, index) => void indexes.set(filePath, index));
  return indexes;
}
