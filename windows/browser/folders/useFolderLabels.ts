import { useEffect, useState } from 'react';
import type { FolderLabelMap } from '../../../common/library/libraryLoad.ts';
import { inBackground, useFileStore } from '../../state/index.ts';
import { saveLabel, withLabel } from './folderLabels.ts';

/** The names that the user has given to root folders. */
export function useFolderLabels() {
  const folders = useFileStore((state) => state.currentFolders);
  const [labels, setLabels] = useState<FolderLabelMap>({});

  // The main process removes a folder's label with the folder, and keeps it when the folder moves.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the folders is the trigger.
  useEffect(() => inBackground(window.vexaAPI.getFolderLabels(), setLabels), [folders]);

  const setLabel = (folder: string, name: string) => {
    setLabels((shown) => withLabel(shown, folder, name));
    inBackground(saveLabel(folder, name), setLabels);
  };
  return { labels, setLabel };
}
