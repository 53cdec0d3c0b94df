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

/** Takes back what came from GPX tracks. The stored record of a photo out of reach can't be made again without it. */
export function removePositions(filePaths: readonly string[]): void {
  inTransaction(() => {
    for (const filePath of filePaths.filter(getGpxAssignment))
      changeRecord(filePath, { latitude: null, longitude: null });
  });
  deleteGpxAssignments(filePaths);
}

/** Until its volume is back, a file's record could not be made again: it stays, bound to no version of the file. */
const markAsOutdated = (filePath: string) => changeRecord(filePath, { sourceMtimeMs: 0 });

function changeRecord(filePath: string, changes: FileMetadata): void {
  const entry = getCachedEntryReadOnly(filePath);
  const record = usableRecord(entry?.metadata);
  if (entry && record) setCachedEntry({ ...entry, metadata: JSON.stringify({ ...record, ...changes }) });
}
