import { useEffect } from 'react';
import { isBuilt } from '../../bridge/contract/index.ts';
import {
  browsingCommands,
  followBrowsePlace,
  listenForCommands,
  markingCommands,
  windowCommands,
} from '../commands/index.ts';
import { trashCommands } from '../curation/index.ts';
import { filterCommands } from '../grid/index.ts';
import { useI18n } from '../i18n/index.ts';
import { trimThumbnailCachesToBudget, useFileStore } from '../state/index.ts';
import { addDroppedFolders } from './addDroppedFolders.ts';
import { keepSelectedKnown } from './details/index.ts';
import { enableMenuItems } from './enableMenuItems.ts';
import { followCompression } from './followCompression.ts';
import { hidePanelsWhenNarrow } from './hidePanelsWhenNarrow.ts';
import { keepFilters } from './keepFilters.ts';
import { keepInterface } from './keepInterface.ts';
import { loadServices } from './loadServices.ts';
import { completeChosenFolders, completeScannedFiles } from './missingData/index.ts';
import { followPlayer, followSelection } from './otherWindows/index.ts';
import { scanOnlineFolders } from './scanOnlineFolders.ts';
import { sizeThumbnailsByWheel } from './sizeThumbnailsByWheel.ts';

const commands = [
  ...browsingCommands,
  ...markingCommands,
  ...windowCommands,
  ...filterCommands,
  ...Object.values(trashCommands),
];

/** Each begins something and returns what ends it. */
type Beginnings = readonly (() => () => void)[];

/** What the main process tells must be heard from the start. */
const fromTheStart: Beginnings = [scanOnlineFolders, completeScannedFiles];

const onceTheLibraryIsThere: Beginnings = [
  hidePanelsWhenNarrow,
  keepInterface,
  keepFilters,
  enableMenuItems,
  completeChosenFolders,
  keepSelectedKnown,
  followBrowsePlace,
  ...(isBuilt('previewIsViewerActive') ? [followSelection] : []),
  followPlayer,
  () => listenForCommands(commands),
  sizeThumbnailsByWheel,
  addDroppedFolders,
];

/** All that the main window does besides being drawn. */
export function useMainWindow(isLoaded: boolean): void {
  const { t } = useI18n();
  const budget = useFileStore(({ displayMemoryBudget }) => displayMemoryBudget);

  useEffect(() => begin(fromTheStart), []);
  useEffect(() => {
    if (!isLoaded) return;
    loadServices();
    return begin(onceTheLibraryIsThere);
  }, [isLoaded]);
  useEffect(() => followCompression(t), [t]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the caches read the budget themselves.
  useEffect(trimThumbnailCachesToBudget, [budget]);
}

function begin(beginnings: Beginnings): () => void {
  const endings = beginnings.map((start) => start());
  return () => {
    for (const end of endings) end();
  };
}
