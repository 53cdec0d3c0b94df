import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type DisplayFileEntry, useFileStore } from '../../state/index.ts';
import { isFileOffline } from './isFileOffline.ts';
import { hasReadableMetadata, isFullRecord } from './records.ts';

interface Options {
  /** Has the file read again, even when its metadata is known. */
  forceRefresh?: boolean;
  /** Has the library forget its record first. */
  clearCache?: boolean;
}

/**
 * Brings the full record of the selected file into the store: the library's own or, failing that, one read from the
 * file. What is known already stays in view meanwhile.
 */
export async function loadSelectedFileMetadata(
  file: DisplayFileEntry,
  { forceRefresh = false, clearCache = false }: Options = {},
): Promise<void> {
  const { vexaAPI } = window;
  const { getState } = useFileStore;
  const filePath = getState().resolveVariantSourcePath(file.filePath);
  const known = getState().fileMetadataMap.get(filePath);
  const isToReadAgain = forceRefresh || clearCache;

  const setLoading = (isLoading: boolean) => {
    // Another file may have been selected since.
    if (getState().selectedFile?.filePath === file.filePath) getState().setMetadataLoading(isLoading);
  };
  const take = (metadata: FileMetadata) => getState().batchSetFileMetadata([{ filePath, metadata }]);

  if (isFileOffline(getState(), file) || (isFullRecord(file, known) && !isToReadAgain))
    return setLoading(false);
  setLoading(isToReadAgain || !hasReadableMetadata(known));
  try {
    const stored = isToReadAgain ? undefined : (await vexaAPI.getMetadataBatch([filePath]))[filePath];
    if (stored) take(stored);
    if (!isFullRecord(file, stored)) {
      if (clearCache) await vexaAPI.clearMetadataCache([filePath]);
      const metadata = await vexaAPI.getMetadata(filePath);
      if (metadata) take(metadata);
      else getState().markMetadataNoData(filePath);
    }
  } catch (error) {
    console.error('[metadata] failed to load selected metadata:', filePath, error);
  }
  setLoading(false);
}
