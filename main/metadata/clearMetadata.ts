import path from 'node:path';
import { uniq } from 'es-toolkit';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import {
  clearCachedMetadata,
  deleteGpxAssignments,
  getCachedEntryReadOnly,
  getGpxAssignment,
  inTransaction,
  setCachedEntry,
} from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
import { usableRecord } from './record.ts';

/** Has the files read again when their records are next asked for. */
export async function clearMetadata(filePaths: readonly string[]): Promise<void> {
  const folders = uniq(filePaths.map((filePath) => path.dirname(filePath)));
  const inReach = new Map(
    await Promise.all(folders.map(async (folder) => [folder, await pathExists(folder)] as const)),
  );
  const isInReach = (filePath: string) => inReach.get(path.dirname(filePath)) === true;
  clearCachedMetadata(filePaths.filter(isInReach));
  inTransaction(() => {
    for (const filePath of filePaths) if (!isInReach(filePath)) markAsOutdated(filePath);
  });
}

/**
 * Removes positions that came from GPX tracks. They are taken out of the stored records, too, since the record of a
 * photo out of reach can't be made anew.
 */
export function removePositions(filePaths: readonly string[]): void {
  inTransaction(() => {
    for (const filePath of filePaths.filter(getGpxAssignment))
      changeRecord(filePath, { latitude: null, longitude: null });
  });
  deleteGpxAssignments(filePaths);
}

/**
 * While a file's volume is away, its record can't be made anew. So the record stays, but counts for no version of the
 * file, and the file is read again once it is back.
 */
const markAsOutdated = (filePath: string) => changeRecord(filePath, { sourceMtimeMs: 0 });

function changeRecord(filePath: string, changes: FileMetadata): void {
  const entry = getCachedEntryReadOnly(filePath);
  const record = usableRecord(entry?.metadata);
  if (entry && record) setCachedEntry({ ...entry, metadata: JSON.stringify({ ...record, ...changes }) });
}
