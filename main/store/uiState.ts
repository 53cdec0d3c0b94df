import {
  DEFAULT_UI_STATE,
  normalizeUiStatePatch,
  resolveUiState,
  type UiState,
} from '../../common/settings/uiState.ts';
import { inTransaction, statement } from './connection.ts';
import { parsedJson } from './parsedJson.ts';
import { setSetting } from './settings.ts';

/** The whole state as one record. */
const RECORD = 'uiStateV3';

/**
 * Earlier versions keep one setting per key. These are written beside the record, so that such a version finds
 * what was chosen here, and so that a record that it has reset can be repaired from them.
 */
const MIRRORED = [
  'uiLanguage',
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
  'multiWindowEnabled',
  'restoreLastSession',
  'nikonBurstAutoStackingEnabled',
] as const satisfies (keyof UiState)[];

/** Read only when a library has no record yet. */
const ONLY_READ = ['uiAppearance', 'previewAppearance', 'editAppearance', 'filterBarExpanded'] as const;

/** Two of these back at their defaults, while their own settings say otherwise, show that a record was reset. */
const SIGNS_OF_RESET: readonly string[] = ['showAfPoints', 'showIndexNumbers', 'sortBy', 'sortOrder'];

const GROUPING = 'nikonBurstAutoGroupingEnabled';

const storedTexts = statement<[keys: string], { key: string; value: string | null }>(
  'SELECT key, value FROM settings WHERE key IN (SELECT value FROM json_each(?))',
);
const KEYS = JSON.stringify([RECORD, GROUPING, ...ONLY_READ, ...MIRRORED]);

export function readUiStateSettings(): UiState {
  const texts = new Map(storedTexts.all(KEYS).map(({ key, value }) => [key, value ?? undefined]));
  const record = parsedJson(texts.get(RECORD));
  const older = olderSettings(texts);
  if (record) return repaired(resolveUiState(record), older);

  const state = resolveUiState(older);
  if (Object.keys(older).length > 0) persist(state);
  return state;
}

/** Merges what is valid in the patch into the stored state, and returns the whole. */
export function writeUiStateSettings(patch: Partial<UiState>): UiState {
  return inTransaction(() => {
    const state = resolveUiState(readUiStateSettings(), patch);
    persist(state);
    return state;
  });
}

function persist(state: UiState): void {
  inTransaction(() => {
    setSetting(RECORD, JSON.stringify(state));
    for (const key of MIRRORED) setSetting(key, String(state[key] ?? ''));
  });
}

function repaired(state: UiState, older: Partial<UiState>): UiState {
  const lost = MIRRORED.filter(
    (key) =>
      older[key] !== undefined &&
      older[key] !== DEFAULT_UI_STATE[key] &&
      state[key] === DEFAULT_UI_STATE[key],
  );
  if (lost.filter((key) => SIGNS_OF_RESET.includes(key)).length < 2) return state;

  const whole = resolveUiState({ ...state, ...Object.fromEntries(lost.map((key) => [key, older[key]])) });
  persist(whole);
  return whole;
}

function olderSettings(texts: ReadonlyMap<string, string | undefined>): Partial<UiState> {
  const values = [...ONLY_READ, ...MIRRORED].map((key) => [
    key,
    parseAs(DEFAULT_UI_STATE[key], texts.get(key)),
  ]);
  return normalizeUiStatePatch({
    ...Object.fromEntries(values),
    [GROUPING]: parseAs(false, texts.get(GROUPING)),
  });
}

/** The value of an older setting, of the kind that the key's default has. */
function parseAs(example: string | number | boolean | null, text: string | undefined): unknown {
  if (text === undefined) return undefined;
  if (typeof example === 'boolean') return text === 'true' || (text === 'false' ? false : undefined);
  if (typeof example === 'number') return text.trim() === '' ? undefined : Number(text);
  return text;
}
