import { useFileStore } from './store/fileStore.ts';

/** Loads the full metadata of files for which the store has only the partial record from the index. */
export async function loadFullRecords(files: readonly { filePath: string }[]): Promise<void> {
  const { fileMetadataMap, resolveVariantSourcePath, batchSetFileMetadata } = useFileStore.getState();
  const partlyKnown = files
    .map(({ filePath }) => resolveVariantSourcePath(filePath))
    .filter((filePath) => fileMetadataMap.get(filePath)?._partialFromIndex);
  if (partlyKnown.length === 0) return;
  const records = Object.entries(await window.vexaAPI.getMetadataBatch(partlyKnown));
  batchSetFileMetadata(records.map(([filePath, metadata]) => ({ filePath, metadata })));
}
