import { difference, filterAsync } from 'es-toolkit';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import {
  clearCachedMetadata,
  deleteGpxAssignments,
  getCachedEntryReadOnly,
  getGpxAssignment,
  inTransaction,
  markMetadataAsOutdated,
  setCachedEntry,
} from '../store/index.ts';
import { isContentHere } from '../volumes/index.ts';
import { usableRecord } from './record.ts';

/** How many files are looked at together. */
const together = { concurrency: 8 };

/**
 * Has the files read again when their records are next asked for. The record of a file that is out of reach, or only in
 * the cloud, can't be made anew. So it stays until the file can be read.
 */
export async function clearMetadata(filePaths: readonly string[]): Promise<void> {
  const readable = await filterAsync([...filePaths], isContentHere, together);
  clearCachedMetadata(readable);
  markMetadataAsOutdated(difference(filePaths, readable));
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

function changeRecord(filePath: string, changes: FileMetadata): void {
  const entry = getCachedEntryReadOnly(filePath);
  const record = usableRecord(entry?.metadata);
  if (entry && record) setCachedEntry({ ...entry, metadata: JSON.stringify({ ...record, ...changes }) });
}
