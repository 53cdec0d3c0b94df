import type { FolderLabelMap } from '../../../common/library/libraryLoad.ts';
import { readJsonSetting, setSetting } from '../settings.ts';

/** Settings that hold a map by path, as JSON. */
type PathMap = 'fileLuts' | 'fileLutTimestamps' | 'folderLabels';
type Entry = [path: string, value: unknown];

/** The user's names for root folders. */
export function getFolderLabels(): FolderLabelMap {
  return readTexts('folderLabels');
}

export function saveFolderLabels(labels: FolderLabelMap): void {
  setSetting('folderLabels', JSON.stringify(labels));
}

/** The entries of a map whose values are texts. */
export function readTexts(map: PathMap): Record<string, string> {
  return Object.fromEntries(
    entriesOf(map).filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
  );
}

/** An entry that moves replaces one that was left at its new path. */
export function movePathsInMap(map: PathMap, newPathOf: (path: string) => string): void {
  changeEntries(map, (entries) => {
    const stay = entries.filter(([path]) => newPathOf(path) === path);
    if (stay.length === entries.length) return entries;
    const moved = entries.filter(([path]) => newPathOf(path) !== path);
    return [...stay, ...moved.map(([path, value]): Entry => [newPathOf(path), value])];
  });
}

export function removePathsFromMap(map: PathMap, paths: ReadonlySet<string>): void {
  changeEntries(map, (entries) => {
    const kept = entries.filter(([path]) => !paths.has(path));
    return kept.length === entries.length ? entries : kept;
  });
}

/** Stores what `change` makes of the entries, unless it gives them back as they are. A damaged map is left alone. */
function changeEntries(map: PathMap, change: (entries: Entry[]) => Entry[]): void {
  const entries = entriesOf(map);
  const changed = change(entries);
  if (changed === entries) return;
  setSetting(map, changed.length === 0 ? '' : JSON.stringify(Object.fromEntries(changed)));
}

/** Answers no entries when nothing is stored, or when the stored text is damaged. */
export function entriesOf(map: PathMap): Entry[] {
  return Object.entries(readJsonSetting(map) ?? {});
}
