import type { TimeOverride } from '../../../common/metadata/timeOverride.ts';
import { statement } from '../connection.ts';
import { storeWork } from '../userWork.ts';
import { asList, IN_LIST } from './pathList.ts';

const readOne = statement<[filePath: string], TimeOverride>(
  'SELECT * FROM file_time_override WHERE filePath = ?',
);
const readSome = statement<[paths: string], TimeOverride>(
  `SELECT * FROM file_time_override WHERE filePath ${IN_LIST}`,
);
const readAll = statement<[], TimeOverride>('SELECT * FROM file_time_override ORDER BY updatedAt DESC');

const store = statement<[TimeOverride]>(`
  INSERT INTO file_time_override (filePath, overriddenCreationTime, updatedAt, source)
  VALUES (@filePath, @overriddenCreationTime, @updatedAt, @source)
  ON CONFLICT (filePath) DO UPDATE SET
    overriddenCreationTime = excluded.overriddenCreationTime, updatedAt = excluded.updatedAt,
    source = excluded.source`);
const remove = statement<[paths: string]>(`DELETE FROM file_time_override WHERE filePath ${IN_LIST}`);

// The index shows every correction, also of a file that it doesn't know otherwise.
const index = statement<[TimeOverride]>(`
  INSERT INTO file_index (filePath, overriddenCreationTime, updatedAt)
  VALUES (@filePath, @overriddenCreationTime, @updatedAt)
  ON CONFLICT (filePath) DO UPDATE SET
    overriddenCreationTime = excluded.overriddenCreationTime, updatedAt = excluded.updatedAt`);
const unindex = statement<[now: number, paths: string]>(
  `UPDATE file_index SET overriddenCreationTime = NULL, updatedAt = ? WHERE filePath ${IN_LIST}`,
);

export function getTimeOverride(filePath: string): TimeOverride | null {
  return readOne.get(filePath) ?? null;
}

export function getTimeOverridesByFilePaths(filePaths: readonly string[]): Record<string, TimeOverride> {
  return Object.fromEntries(readSome.all(asList(filePaths)).map((override) => [override.filePath, override]));
}

/** The latest first. */
export function listAllTimeOverrides(): TimeOverride[] {
  return readAll.all();
}

export function setTimeOverrides(entries: readonly Omit<TimeOverride, 'updatedAt'>[]): void {
  storeWork(() => {
    for (const entry of entries) {
      const override = { ...entry, updatedAt: Date.now() };
      store.run(override);
      index.run(override);
    }
  });
}

/** Puts corrections into the index that were stored without it. */
export function indexTimeOverrides(filePaths: readonly string[]): void {
  for (const override of readSome.all(asList(filePaths))) index.run(override);
}

export function clearTimeOverrides(filePaths: readonly string[]): void {
  storeWork(() => {
    const paths = asList(filePaths);
    remove.run(paths);
    unindex.run(Date.now(), paths);
  });
}
