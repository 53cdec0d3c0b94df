import type { FileLutMap } from '../../common/libraryLoad.ts';
import { getSetting, setSetting } from '../store/index.ts';

const ASSIGNMENTS = 'fileLuts';
const STAMPS = 'fileLutTimestamps';

export function getFileLuts(): FileLutMap {
  return readMap(ASSIGNMENTS);
}

/**
 * Stores all assignments anew, and for each that was made, changed or taken back, when that was: the later one counts
 * when two machines have assigned different LUTs.
 */
export function saveFileLuts(fileLuts: FileLutMap): void {
  const previous = getFileLuts();
  const changed = Object.keys({ ...previous, ...fileLuts }).filter(
    (path) => previous[path] !== fileLuts[path],
  );
  const now = Date.now();
  const stamps = { ...readMap(STAMPS), ...Object.fromEntries(changed.map((path) => [path, now])) };
  setSetting(STAMPS, JSON.stringify(stamps));
  setSetting(ASSIGNMENTS, JSON.stringify(fileLuts));
}

/** Empty when nothing is stored or the text is damaged. */
function readMap<Value>(key: string): Record<string, Value> {
  try {
    return JSON.parse(getSetting(key) || '{}') ?? {};
  } catch {
    return {};
  }
}
