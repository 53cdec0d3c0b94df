import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { loadFile } from './loadFile.ts';
import { recognized, storeFiles } from './storeFiles.ts';

/** Null when the file can't be read. */
export async function loadSingleMetadata(filePath: string): Promise<FileMetadata | null> {
  const file = await recognized(await loadFile(filePath));
  const [shown] = storeFiles([file]);
  return file.record?.extractionFailed ? null : (shown?.metadata ?? null);
}
