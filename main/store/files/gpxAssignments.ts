/*
 * Stores the position assigned to each file, one row per path, and reads it back singly, by paths
 * or in full. Both writes go through `storeWork`, while the reads query the table directly.
 */
import type { GpxAssignment } from '../../../common/metadata/gpx.ts';
import { statement } from '../connection.ts';
import { upsertSql } from '../upsert.ts';
import { storeWork } from '../userWork.ts';
import { asList, IN_LIST } from './pathList.ts';

const readOne = statement<[filePath: string], GpxAssignment>(
  'SELECT * FROM gpx_assignments WHERE filePath = ?',
);
const readSome = statement<[paths: string], GpxAssignment>(
  `SELECT * FROM gpx_assignments WHERE filePath ${IN_LIST}`,
);
const readAll = statement<[], GpxAssignment>('SELECT * FROM gpx_assignments');
const readPaths = statement<[], { filePath: string }>('SELECT filePath FROM gpx_assignments');

const store = statement<[GpxAssignment]>(
  upsertSql(
    'gpx_assignments',
    ['filePath'],
    ['sourcePath', 'latitude', 'longitude', 'gpsTime', 'captureTime', 'deltaMs', 'method', 'updatedAt'],
  ),
);
const remove = statement<[paths: string]>(`DELETE FROM gpx_assignments WHERE filePath ${IN_LIST}`);

export function getGpxAssignment(filePath: string): GpxAssignment | null {
  return readOne.get(filePath) ?? null;
}

/**
 * Keyed by path; a file without an assignment has no key, so a lookup gives undefined, not null as
 * in `getGpxAssignment`.
 */
export function getGpxAssignmentsByFilePaths(filePaths: readonly string[]): Record<string, GpxAssignment> {
  return Object.fromEntries(readSome.all(asList(filePaths)).map((assigned) => [assigned.filePath, assigned]));
}

export function getAllGpxAssignments(): GpxAssignment[] {
  return readAll.all();
}

export function getAllGpxAssignmentPaths(): string[] {
  return readPaths.all().map(({ filePath }) => filePath);
}

export function setGpxAssignments(rows: readonly Omit<GpxAssignment, 'updatedAt'>[]): void {
  storeWork(() => {
    // Taken once, so all rows of a call carry the same time. It is spread in last and wins over an
    // updatedAt that a row might bring along.
    const updatedAt = Date.now();
    for (const row of rows) store.run({ ...row, updatedAt });
  });
}

/**
 * `deletePersistedFiles` calls this within its own transaction, so the write must also work when
 * nested. Paths without an assignment are ignored.
 */
export function deleteGpxAssignments(filePaths: readonly string[]): void {
  storeWork(() => remove.run(asList(filePaths)));
}
