import { useEffect, useState } from 'react';
import type { FolderLabelMap } from '../../../common/libraryLoad.ts';
import { inBackground, useFileStore } from '../../state/index.ts';

/** The names that the user has given to root folders. */
export function useFolderLabels() {
  const folders = useFileStore((state) => state.currentFolders);
  const [labels, setLabels] = useState<FolderLabelMap>({});

  // The main process lets the labels go with their folders, and move with them.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the folders only tell when.
  useEffect(() => inBackground(window.vexaAPI.getFolderLabels(), setLabels), [folders]);

  /** A blank name takes the label away. */
  const setLabel = (folder: string, name: string) => {
    const { [folder]: _, ...others } = labels;
    const changed = name.trim() ? { ...others, [folder]: name.trim() } : others;
    setLabels(changed);
    inBackground(window.vexaAPI.saveFolderLabels(changed));
  };
  return { labels, setLabel };
}
