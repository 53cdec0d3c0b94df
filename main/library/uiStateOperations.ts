import { broadcastExceptSender, handle } from '../../bridge/main/index.ts';
import type { UiState } from '../../common/settings/uiState.ts';
import {
  applyRuntimeMemoryBudget,
  getSetting,
  readUiStateSettings,
  setSetting,
  writeUiStateSettings,
} from '../store/index.ts';

export type ShowAppearance = (appearance: UiState['uiAppearance']) => void;

/** The interface state that windows share, the filters, and the paths of an AI search. */
export function registerUiStateOperations(showAppearance: ShowAppearance): void {
  handle('loadUiState', readUiStateSettings);
  handle('saveUiState', (sender, patch) => {
    const { displayMemoryBudget, uiAppearance } = writeUiStateSettings(patch);
    if ('displayMemoryBudget' in patch) applyRuntimeMemoryBudget(displayMemoryBudget);
    if ('uiAppearance' in patch) showAppearance(uiAppearance);
    broadcastExceptSender(sender, 'onUiStatePatch', patch);
  });

  handle('loadFilters', () => getSetting('savedFilters') || null);
  handle('saveFilters', (sender, filters) => {
    setSetting('savedFilters', filters);
    broadcastExceptSender(sender, 'onFiltersUpdated', filters);
  });

  handle('loadAiClipPaths', () => getSetting('aiClipPaths') || null);
  handle('saveAiClipPaths', (_sender, paths) => setSetting('aiClipPaths', paths));
}
