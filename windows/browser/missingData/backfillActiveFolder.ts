import { folderOf } from '../../../common/base/paths.ts';
import { type FileStore, useFileStore } from '../../state/index.ts';
import {
  collectMetadataBackfillTargets,
  collectNikonBurstBackfillTargets,
  readMetadata,
} from './missingMetadata.ts';

/** Asks for what the files of a folder lack when the user comes to it, once for each folder. Returns its cleanup. */
export function backfillActiveFolder(): () => void {
  const completed = new Set<string>();
  const searchedForBursts = new Set<string>();

  const complete = (store: FileStore) => {
    const { activeFolder, isScanning, selectedFile, nikonBurstAutoStackingEnabled } = store;
    if (activeFolder && !isScanning && !completed.has(activeFolder)) {
      completed.add(activeFolder);
      readMetadata(collectMetadataBackfillTargets(store, [activeFolder]));
    }
    // Switching automatic stacking off and on has every folder searched again.
    if (!nikonBurstAutoStackingEnabled) searchedForBursts.clear();
    const burstFolder = activeFolder ?? (selectedFile && folderOf(selectedFile.filePath));
    if (nikonBurstAutoStackingEnabled && burstFolder && !searchedForBursts.has(burstFolder)) {
      searchedForBursts.add(burstFolder);
      readMetadata(collectNikonBurstBackfillTargets(store, [burstFolder]));
    }
  };
  complete(useFileStore.getState());
  return useFileStore.subscribe(complete);
}
