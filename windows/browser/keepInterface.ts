import type { UiStateKey } from '../../common/uiState.ts';
import { type FileStore, saveBeforeClose, saveUiState, useFileStore } from '../state/index.ts';
import { whenQuiet } from './whenQuiet.ts';

const QUIET_MS = 500;

/** The view settings that are saved a little later. What else is saved, whoever changes it saves at once. */
const VIEW_SETTINGS = [
  'thumbSize',
  'showFolderPanel',
  'showMetaPanel',
  'showAfPoints',
  'showIndexNumbers',
  'sortBy',
  'sortOrder',
  'activeFolder',
  'mediaMode',
  'folderViewMode',
  'initialPreviewZoom',
  'initialPreviewZoomMode',
  'initialPreviewZoomPercent',
  'centerOnAfPoint',
  'previewImageMode',
  'remoteOpenMode',
  'showPreviewFilmstrip',
  'showPreviewRightPanel',
  'showEditFilmstrip',
  'showEditRightPanel',
  'filmstripThumbSize',
  'displayMemoryBudget',
  'invertEditWheelDirection',
  'nikonBurstAutoStackingEnabled',
  'mediaStackExpandedIds',
] as const satisfies readonly UiStateKey[];

/**
 * Saves how the window looks, for the next start and the other windows. To be begun once the saved interface is in the
 * store, or it would be lost. Returns what ends it.
 */
export function keepInterface(): () => void {
  const save = whenQuiet(QUIET_MS, saveUiState);
  const endings = [
    useFileStore.subscribe((now, before) => {
      if (hasMoved(now, before)) saveUiState();
      if (VIEW_SETTINGS.some((setting) => now[setting] !== before[setting])) save.ask();
    }),
    saveBeforeClose(async () => save.finish()),
    save.cancel,
  ];
  saveUiState();
  return () => {
    for (const end of endings) end();
  };
}

/** Where the user is in the library. */
const hasMoved = (now: FileStore, before: FileStore) =>
  now.activeFolder !== before.activeFolder ||
  now.expandedFolderPaths !== before.expandedFolderPaths ||
  now.selectedFile?.filePath !== before.selectedFile?.filePath;
