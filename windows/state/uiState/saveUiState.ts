import { inBackground } from '../background.ts';
import { useFileStore } from '../store/fileStore.ts';
import { pickPersistedUiState } from './persistedUiState.ts';
import { markUiStateSynced, unsyncedUiState } from './syncedUiState.ts';

/**
 * Saves the interface for the next start and for the other windows. Only what has changed here is sent: a window must
 * not undo what another one has just set.
 */
export function saveUiState(): void {
  const changes = unsyncedUiState(pickPersistedUiState(useFileStore.getState()));
  if (Object.keys(changes).length === 0) return;
  // Without its mode, a stored zoom would count as a fixed one.
  if (changes.initialPreviewZoom !== undefined)
    changes.initialPreviewZoomMode ??= useFileStore.getState().initialPreviewZoomMode;
  markUiStateSynced(changes);
  inBackground(window.vexaAPI.saveUiState(changes));
}
