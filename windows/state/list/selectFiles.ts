import type { FileEntry } from '../../../common/library/mediaFile.ts';

type Files = readonly FileEntry[];

/** Used again and again: growing a long list anew takes longer than to test its files. */
const room: FileEntry[] = [];

/** The files that pass, in their order; the same list when all do. */
export function selectFiles(files: Files, passes: (file: FileEntry) => boolean): Files {
  let count = 0;
  for (const file of files) if (passes(file)) room[count++] = file;
  return count === files.length ? files : room.slice(0, count);
}

/** The list with other entries, or none, in the place of some of its files. */
export function replaceFiles(
  files: Files,
  replacementFor: (file: FileEntry) => readonly FileEntry[] | undefined,
): Files {
  let count = 0;
  for (const file of files) {
    const replacement = replacementFor(file);
    if (replacement) for (const entry of replacement) room[count++] = entry;
    else room[count++] = file;
  }
  return room.slice(0, count);
}

/** What stands at the given places of a list, where anything does. */
export function pickFiles(files: readonly (FileEntry | undefined)[], places: readonly number[]): Files {
  let count = 0;
  for (const place of places) {
    const file = files[place];
    if (file) room[count++] = file;
  }
  return room.slice(0, count);
}
