import { debounce } from 'es-toolkit';
import { combineDisposers } from '../../common/base/combineDisposers.ts';
import { DEFAULT_UI_STATE, type UiStateKey } from '../../common/settings/uiState.ts';
import { type FileStore, saveBeforeClose, saveUiState, useFileStore } from '../state/index.ts';

const DEBOUNCE_MS = 500;

const isKey = (key: string): key is UiStateKey => key in DEFAULT_UI_STATE;
const KEYS = Object.keys(DEFAULT_UI_STATE).filter(isKey);

/** The browse position and one-click settings are saved at once. The rest, such as wheel zoom, is debounced. */
const SAVED_AT_ONCE: ReadonlySet<UiStateKey> = new Set([
  'activeFolder',
  'expandedFolderPaths',
  // The grid debounces its scroll position itself.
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
 * store, or it would be lost. Returns its cleanup.
 */
export function persistUiState(): () => void {
  const save = debounce(saveUiState, DEBOUNCE_MS);
  const dispose = combineDisposers([
    useFileStore.subscribe((now, before) => {
      const changed = KEYS.filter((key) => now[key] !== before[key]);
      if (hasOtherSelection(now, before) || changed.some((key) => SAVED_AT_ONCE.has(key))) saveUiState();
      else if (changed.length > 0) save();
    }),
    saveBeforeClose(async () => save.flush()),
    save.cancel,
  ]);
  saveUiState();
  return dispose;
}

const hasOtherSelection = (now: FileStore, before: FileStore) =>
  now.selectedFile?.filePath !== before.selectedFile?.filePath;
