import { DEFAULT_UI_STATE, type UiStateKey } from '../../common/settings/uiState.ts';
import { type FileStore, saveBeforeClose, saveUiState, useFileStore } from '../state/index.ts';
import { whenQuiet } from './whenQuiet.ts';

const QUIET_MS = 500;

const isKey = (key: string): key is UiStateKey => key in DEFAULT_UI_STATE;
const KEYS = Object.keys(DEFAULT_UI_STATE).filter(isKey);

/** Where the user is in the library, and what a single press decides. All else may go on changing, as by a wheel. */
const SAVED_AT_ONCE: ReadonlySet<UiStateKey> = new Set([
  'activeFolder',
  'expandedFolderPaths',
  // The grid itself waits until it rests.
  'gridScrollAnchorFilePath',
  'gridScrollOffsetRatio',
  'filterBarExpanded',
  'showAfPoints',
  'showIndexNumbers',
  'sortBy',
  'sortOrder',
  'multiWindowEnabled',
  'restoreLastSession',
]);

/**
 * Saves how the window looks, for the next start and the other windows. To be begun once the saved interface is in the
 * store, or it would be lost. Returns what ends it.
 */
export function keepInterface(): () => void {
  const save = whenQuiet(QUIET_MS, saveUiState);
  const endings = [
    useFileStore.subscribe((now, before) => {
      const changed = KEYS.filter((key) => now[key] !== before[key]);
      if (hasOtherSelection(now, before) || changed.some((key) => SAVED_AT_ONCE.has(key))) saveUiState();
      else if (changed.length > 0) save.ask();
    }),
    saveBeforeClose(async () => save.finish()),
    save.cancel,
  ];
  saveUiState();
  return () => {
    for (const end of endings) end();
  };
}

const hasOtherSelection = (now: FileStore, before: FileStore) =>
  now.selectedFile?.filePath !== before.selectedFile?.filePath;
