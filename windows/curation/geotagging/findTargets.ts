import { chunk } from 'es-toolkit';
import { forEachConcurrent } from '../../../common/base/forEachConcurrent.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { type FileMetadata, hasUsableMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { GpxImportTarget } from '../../../common/metadata/gpx.ts';
import { useFileStore } from '../../state/index.ts';
import { FILES_AT_ONCE } from '../filesAtOnce.ts';

const CONCURRENT_READS = 4;

/** The capture time and GPS position of each photo. One that can't be read has neither. */
export async function findTargets(
  stills: readonly FileEntry[],
  signal: AbortSignal,
): Promise<GpxImportTarget[]> {
  const targets: GpxImportTarget[] = [];
  for (const batch of chunk(stills, FILES_AT_ONCE)) {
    const records = await fullRecords(batch, signal);
    for (const { filePath, fileName } of batch) {
      const { creationTime = null, latitude = null, longitude = null } = records.get(filePath) ?? {};
      targets.push({ filePath, fileName, creationTime, latitude, longitude });
    }
  }
  return targets;
}

/**
 * The window's records come mostly from the file index, which lacks positions. Without the full record, the track's
 * position would replace the photo's own.
 */
async function fullRecords(
  stills: readonly FileEntry[],
  signal: AbortSignal,
): Promise<Map<string, FileMetadata>> {
  const { fileMetadataMap } = useFileStore.getState();
  const partlyKnown = stills.filter(({ filePath }) => !isFull(fileMetadataMap.get(filePath)));
  const stored =
    partlyKnown.length > 0
      ? await window.vexaAPI.getMetadataBatch(partlyKnown.map(({ filePath }) => filePath))
      : {};

  const records = new Map<string, FileMetadata>();
  await forEachConcurrent(CONCURRENT_READS, stills, async ({ filePath }) => {
    signal.throwIfAborted();
    const known = [fileMetadataMap.get(filePath), stored[filePath]].find(isFull);
    const record = known ?? (await window.vexaAPI.getMetadata(filePath));
    if (record) records.set(filePath, record);
  });
  return records;
}

const isFull = (record: FileMetadata | undefined) =>
  hasUsableMetadata(record) && !record?._partialFromIndex && !record?.extractionFailed;
