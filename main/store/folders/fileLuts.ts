import { omit } from 'es-toolkit';
import type { FileLutMap } from '../../../common/library/libraryLoad.ts';
import { statement } from '../connection.ts';
import { setSetting } from '../settings.ts';
import { entriesOf, movePathsInMap, readTexts, removePathsFromMap } from './pathMaps.ts';

const ASSIGNMENTS = 'fileLuts';
/** When a LUT was assigned or taken back. The later one counts when two machines have assigned different LUTs. */
const STAMPS = 'fileLutTimestamps';

const shared = statement<[filePath: string], { stamp: number }>(
  `SELECT stamp FROM shared_marks WHERE filePath = ? AND kind = '${ASSIGNMENTS}'`,
);
const noteShared = statement<[{ filePath: string; stamp: number }]>(`
  INSERT OR REPLACE INTO shared_marks (filePath, kind, stamp, changedAt)
  VALUES (@filePath, '${ASSIGNMENTS}', @stamp, @stamp)`);

export function getFileLuts(): FileLutMap {
  return readTexts(ASSIGNMENTS);
}

/** Stores LUTs that the user has given to files, and forgets those that were taken back. Answers all that are stored. */
export function saveFileLuts(given: FileLutMap, takenBack: readonly string[] = []): FileLutMap {
  const previous = getFileLuts();
  const fileLuts: FileLutMap = { ...omit(previous, [...takenBack]), ...given };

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

/**
 * Gives the LUTs of photos to their copies, except where the user has chosen a LUT for the copy itself, or taken it
 * back. A copy that shares a LUT with its original already gets only a newer one.
 */
export function copyFileLuts(copies: ReadonlyMap<string, string>): void {
  const fileLuts = getFileLuts();
  const stamps = getFileLutTimestamps();
  const stampOf = (path: string) => stamps[path] ?? (path in fileLuts ? 0 : undefined);
  let hasChanged = false;
  for (const [original, lut] of Object.entries(fileLuts)) {
    const copy = copies.get(original);
    if (copy === undefined) continue;
    const stamp = stampOf(original) ?? 0;
    const before = shared.get(copy)?.stamp;
    if (before !== stampOf(copy) || (before !== undefined && before >= stamp)) continue;
    fileLuts[copy] = lut;
    stamps[copy] = stamp;
    for (const filePath of [original, copy]) noteShared.run({ filePath, stamp });
    hasChanged = true;
  }
  if (hasChanged) storeFileLuts(fileLuts, stamps);
}

export function removeFileLutEntries(filePaths: ReadonlySet<string>): void {
  for (const map of [ASSIGNMENTS, STAMPS] as const) removePathsFromMap(map, filePaths);
}
