import { useFileStore } from './store/fileStore.ts';

/**
 * Loads the full metadata of files for which the store has only the partial record from the file index. With
 * `includesUnknown`, also of files for which it has no record.
 */
export async function loadFullRecords(
  files: readonly { filePath: string }[],
  { includesUnknown = false } = {},
): Promise<void> {
  const { fileMetadataMap, resolveVariantSourcePath, batchSetFileMetadata } = useFileStore.getState();
  const wanted = files
    .map(({ filePath }) => resolveVariantSourcePath(filePath))
    .filter((filePath) => {
      const known = fileMetadataMap.get(filePath);
      return known ? known._partialFromIndex : includesUnknown;
    });
  if (wanted.length === 0) return;
  const records = Object.entries(await window.vexaAPI.getMetadataBatch(wanted));
  batchSetFileMetadata(records.map(([filePath, metadata]) => ({ filePath, metadata })));
}
