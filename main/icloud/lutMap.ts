// Which LUT applies to which file, as a file in iCloud Drive. Of two changes for one file the later counts.
import path from 'node:path';
import { isString, once } from 'es-toolkit';
import type { UnknownRecord } from '../../common/base/json.ts';
import { nameOf } from '../../common/base/paths.ts';
import { defineRecord, type Infer, numberField, required, stringField } from '../../common/base/record.ts';
import type { FileLutMap } from '../../common/library/libraryLoad.ts';
import {
  computeSyncKey,
  getCachedPathsBySyncKey,
  getFileLuts,
  getFileLutTimestamps,
  readJsonSetting,
  storeFileLuts,
} from '../store/index.ts';
import { isDeletingAll } from './cloudKit.ts';
import { succeeds } from './debugLog.ts';
import { changeDriveRecord, getICloudLutDir, readDriveRecord } from './driveFolders.ts';
import { resolveRelativeLutPath, toRelativeLutPath } from './lutPaths.ts';

const lutEntry = defineRecord({
  /** A relative path; empty when the assignment was taken back. */
  lut: required(stringField()),
  /** When the LUT was assigned or taken back. */
  t: numberField(),
});

/** By the files' sync keys. */
type FileLutSyncMap = Map<string, Infer<typeof lutEntry>>;

/** Never rejects. */
export async function syncFileLutsToICloud(fileLuts: FileLutMap): Promise<void> {
  const location = locateMap();
  if (!location) return;
  const times = getFileLutTimestamps();
  await succeeds('Failed to write the LUT map:', () =>
    changeDriveRecord(location.mapPath, (stored) => {
      const map = mapOf(stored);
      noteAssignments(map, fileLuts, times, location.lutFolders);
      noteRemovals(map, fileLuts, times);
      return Object.fromEntries(map);
    }),
  );
}

type Times = Readonly<Record<string, number>>;

function noteAssignments(
  map: FileLutSyncMap,
  fileLuts: FileLutMap,
  times: Times,
  lutFolders: string[],
): void {
  const now = Date.now();
  for (const [filePath, lutPath] of Object.entries(fileLuts)) {
    const key = computeSyncKey(filePath);
    const lut = toRelativeLutPath(lutPath, lutFolders);
    const t = times[filePath] ?? now;
    if (lut && (map.get(key)?.t ?? 0) <= t) map.set(key, { lut, t });
  }
}

function noteRemovals(map: FileLutSyncMap, fileLuts: FileLutMap, times: Times): void {
  const assignedKeys = new Set(Object.keys(fileLuts).map((filePath) => computeSyncKey(filePath)));
  // This reads the whole library, which most changes don't need.
  const pathsByKey = once(getCachedPathsBySyncKey);
  for (const [key, entry] of map) {
    const filePath = entry.lut && !assignedKeys.has(key) && pathsByKey().get(key);
    if (!filePath) continue;
    const removedAt = times[filePath] ?? 0;
    if (removedAt >= entry.t) map.set(key, { lut: '', t: removedAt || Date.now() });
  }
}

/** Takes over what other machines have changed later than this one. Answers whether there was any. */
export async function mergeFileLutsFromICloud(): Promise<boolean> {
  const location = locateMap();
  if (!location) return false;
  const map = mapOf(await readDriveRecord(location.mapPath));
  if (map.size === 0) return false;

  const fileLuts = new Map(Object.entries(getFileLuts()));
  const times = getFileLutTimestamps();
  let hasChanged = false;
  for (const { filePath, lut, t } of entriesOfOwnFiles(map)) {
    if (t <= (times[filePath] ?? 0)) continue;
    const lutPath = lut && resolveRelativeLutPath(lut, location.lutFolders);
    if (lutPath === null || lutPath === (fileLuts.get(filePath) ?? '')) continue;
    fileLuts.set(filePath, lutPath);
    times[filePath] = t;
    hasChanged = true;
  }
  if (hasChanged)
    storeFileLuts(Object.fromEntries(fileLuts.entries().filter(([, lutPath]) => lutPath)), times);
  return hasChanged;
}

/** A key may also be the name of a file alone. */
function entriesOfOwnFiles(map: FileLutSyncMap) {
  const pathsByKey = getCachedPathsBySyncKey();
  const pathsByName = new Map(pathsByKey.values().map((filePath) => [nameOf(filePath), filePath]));
  return [...map].flatMap(([key, entry]) => {
    const filePath = pathsByKey.get(key) ?? pathsByName.get(key);
    return filePath ? [{ filePath, ...entry }] : [];
  });
}

/** Null when there is no map to keep: without iCloud Drive, or before the user has ever had LUT folders. */
function locateMap(): { mapPath: string; lutFolders: string[] } | null {
  const folder = getICloudLutDir();
  if (!folder || isDeletingAll()) return null;
  const lutFolders = readJsonSetting('lutFolders');
  if (!Array.isArray(lutFolders)) return null;
  return { mapPath: path.join(folder, 'fileLuts.json'), lutFolders: lutFolders.filter(isString) };
}

/** Earlier versions stored the path alone. */
function mapOf(stored: UnknownRecord): FileLutSyncMap {
  const map: FileLutSyncMap = new Map();
  for (const [key, value] of Object.entries(stored)) {
    const entry = lutEntry.parse(isString(value) ? { lut: value } : value);
    if (entry) map.set(key, entry);
  }
  return map;
}
