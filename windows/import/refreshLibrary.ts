import { hasPathPrefix } from '../../common/base/paths.ts';
import { changedOrganizeDestPaths, type TransferItem } from '../../common/organize/transfer.ts';
import { startDeltaScan, useFileStore } from '../state/index.ts';

/** Brings the files of a plan that was applied into the library, with their metadata and thumbnails. */
export function refreshLibrary(items: readonly TransferItem[]): void {
  const { currentFolders } = useFileStore.getState();
  const arrived = changedOrganizeDestPaths(items).filter((destPath) =>
    currentFolders.some((folder) => hasPathPrefix(destPath, folder)),
  );
  if (arrived.length > 0) {
    window.vexaAPI.batchLoadMetadata(arrived);
    window.vexaAPI.batchGenerateThumbnails(arrived);
  }
  if (currentFolders.length > 0) startDeltaScan(currentFolders);
}
