import path from 'node:path';
import { uniq } from 'es-toolkit';
import {
  clearCachedMetadata,
  getCachedEntryReadOnly,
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

/** Until its volume is back, a file's record could not be made again: it stays, bound to no version of the file. */
function markAsOutdated(filePath: string): void {
  const entry = getCachedEntryReadOnly(filePath);
  const record = usableRecord(entry?.metadata);
  if (entry && record)
    setCachedEntry({ ...entry, metadata: JSON.stringify({ ...record, sourceMtimeMs: 0 }) });
}
