import type { UiState, UiStateKey } from '../../../common/settings/uiState.ts';

/** The values that this window has last sent, or taken over from others. */
const known: Partial<UiState> = {};

export function noteKnownUiState(values: Partial<UiState>): void {
  Object.assign(known, values);
}

/** What the library does not have from this window yet. */
export function changesToKnown(values: Partial<UiState>): Partial<UiState> {
  const isNew = ([key, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(known[key as UiStateKey]);
  return Object.fromEntries(Object.entries(values).filter(isNew));
}
