import { uniq } from 'es-toolkit';
import type { FileStore } from '../../state/index.ts';

type Selection = Pick<FileStore, 'selectedFile' | 'selectedFiles' | 'resolveVariantSourcePath'>;

/** The selected files, each once: an edit variant stands for its photo. */
export function targetsOf({ selectedFile, selectedFiles, resolveVariantSourcePath }: Selection): string[] {
  const isApart = selectedFile && !selectedFiles.has(selectedFile.filePath);
  const displayPaths = isApart ? [selectedFile.filePath, ...selectedFiles] : [...selectedFiles];
  return uniq(displayPaths.map(resolveVariantSourcePath));
}
