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
 * a window may not know of them.
 */
export function saveFileLuts(given: FileLutMap): FileLutMap {
  const previous = getFileLuts();
  const unlisted = Object.entries(previous).filter(
    ([path]) => !(path in given) && getFileFolderPath(path) === null,
  );
  const fileLuts = { ...Object.fromEntries(unlisted), ...given };

  const changed = Object.keys({ ...previous, ...fileLuts }).filter(
    (path) => previous[path] !== fileLuts[path],
  );
  const now = Date.now();
  const stamps = Object.fromEntries([...entriesOf(STAMPS), ...changed.map((path) => [path, now])]);
  setSetting(STAMPS, JSON.stringify(stamps));
  setSetting(ASSIGNMENTS, JSON.stringify(fileLuts));
  return fileLuts;
}

export function moveFileLuts(newPathOf: (path: string) => string): void {
  for (const map of [ASSIGNMENTS, STAMPS] as const) movePathsInMap(map, newPathOf);
}

export function removeFileLutEntries(filePaths: ReadonlySet<string>): void {
  for (const map of [ASSIGNMENTS, STAMPS] as const) removePathsFromMap(map, filePaths);
}
