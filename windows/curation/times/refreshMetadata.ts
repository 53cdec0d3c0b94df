import { chunk } from 'es-toolkit';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { useFileStore } from '../../state/index.ts';
import { FILES_AT_ONCE } from '../filesAtOnce.ts';

interface ShownFile {
  filePath: string;
  metadata: FileMetadata;
}

/** Has this window show the capture times that the library has now. */
export async function refreshMetadata(filePaths: readonly string[]): Promise<void> {
  const records: ShownFile[] = [];
  for (const batch of chunk(filePaths, FILES_AT_ONCE)) records.push(...(await withCurrentTimes(batch)));

  const store = useFileStore.getState();
  // All at once: lists are sorted anew each time.
  store.batchSetFileMetadata(records);
  const selectedPath = store.resolveVariantSourcePath(store.selectedFile?.filePath);
  const selected = records.find(({ filePath }) => filePath === selectedPath);
  if (selected) store.setSelectedMetadata(selected.metadata);
}

/**
 * The window's records with the library's capture times. Loading whole records of thousands of files takes many times
 * as long.
 */
async function withCurrentTimes(filePaths: string[]): Promise<ShownFile[]> {
  const rows = await window.vexaAPI.getFileIndexBatch(filePaths);
  const unindexed = rows.filter((row) => !row.overriddenCreationTime && !row.creationTime);
  const stored =
    unindexed.length > 0
      ? await window.vexaAPI.getMetadataBatch(unindexed.map(({ filePath }) => filePath))
      : {};

  const { fileMetadataMap } = useFileStore.getState();
  return rows.flatMap(({ filePath, overriddenCreationTime, creationTime }) => {
    const known = fileMetadataMap.get(filePath);
    if (!known) return [];
    const time = overriddenCreationTime || creationTime || stored[filePath]?.creationTime;
    const metadata = {
      ...known,
      creationTime: time,
      creationTimeOverridden: Boolean(overriddenCreationTime),
    };
    return [{ filePath, metadata }];
  });
}
