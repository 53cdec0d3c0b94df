import type { FileLutMap } from '../../../common/library/libraryLoad.ts';
import { setSetting } from '../settings.ts';
import { entriesOf, movePathsInMap, readTexts, removePathsFromMap } from './pathMaps.ts';
import { getFileFolderPath } from './roots.ts';

const ASSIGNMENTS = 'fileLuts';
/** When a LUT was assigned or taken back. The later one counts when two machines have assigned different LUTs. */
const STAMPS = 'fileLutTimestamps';

export function getFileLuts(): FileLutMap {
  return readTexts(ASSIGNMENTS);
}

/**
 * Stores all assignments anew, and answers them. Those of files that are not listed stay, in case the files come back:
 * a window may not know of them. It names those that the user has taken back.
 */
export function saveFileLuts(given: FileLutMap, takenBack: readonly string[] = []): FileLutMap {
  const removed = new Set(takenBack);
  const previous = getFileLuts();
  const unlisted = Object.entries(previous).filter(
    ([path]) => !(path in given) && !removed.has(path) && getFileFolderPath(path) === null,
  );
  const fileLuts = { ...Object.fromEntries(unlisted), ...given };

  const changed = Object.keys({ ...previous, ...fileLuts }).filter(
    (path) => previous[path] !== fileLuts[path],
  );
  const now = Date.now();
  const stamps = Object.fromEntries(changed.map((path) => [path, now]));
  storeFileLuts(fileLuts, { ...getFileLutTimestamps(), ...stamps });
  return fileLuts;
}

export function getFileLutTimestamps(): Record<string, number> {
  return Object.fromEntries(
    entriesOf(STAMPS).filter((entry): entry is [string, number] => typeof entry[1] === 'number'),
  );
}

/** For assignments that bring their own times, as those of another machine do. */
export function storeFileLuts(fileLuts: FileLutMap, stamps: Readonly<Record<string, number>>): void {
  setSetting(STAMPS, JSON.stringify(stamps));
  setSetting(ASSIGNMENTS, JSON.stringify(fileLuts));
}

export function moveFileLuts(newPathOf: (path: string) => string): void {
  for (const map of [ASSIGNMENTS, STAMPS] as const) movePathsInMap(map, newPathOf);
}

export function removeFileLutEntries(filePaths: ReadonlySet<string>): void {
  for (const map of [ASSIGNMENTS, STAMPS] as const) removePathsFromMap(map, filePaths);
}
