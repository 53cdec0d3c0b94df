import type { UiState, UiStateKey } from '../../../common/settings/uiState.ts';

/** The values that this window has last sent, or taken over from others. */
const synced: Partial<UiState> = {};

export function markUiStateSynced(values: Partial<UiState>): void {
  Object.assign(synced, values);
}

/** The values that differ from those last sent or received. */
export function unsyncedUiState(values: Partial<UiState>): Partial<UiState> {
  const isNew = ([key, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(synced[key as UiStateKey]);
  return Object.fromEntries(Object.entries(values).filter(isNew));
}
