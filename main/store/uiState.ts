import { isPlainObject, omit } from 'es-toolkit';
import { parseJson } from '../../common/base/json.ts';
import {
  DEFAULT_UI_STATE,
  normalizeUiStatePatch,
  resolveUiState,
  type UiState,
} from '../../common/settings/uiState.ts';
import { inTransaction, statement } from './connection.ts';
import { readJsonSetting, setSetting } from './settings.ts';

/** The whole state as one record. */
const UI_STATE_SETTING_KEY = 'uiStateV3';

/**
 * Earlier versions keep one setting per key. These settings are written beside the record, so that an earlier version
 * finds there what was chosen in this one, and so that a record that an earlier version has reset can be repaired from
 * them.
 */
const LEGACY_RECOVERY_FIELDS = [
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
const LEGACY_READ_ONLY_FIELDS = [
  'uiAppearance',
  'previewAppearance',
  'editAppearance',
  'filterBarExpanded',
] as const;

/** Two of these back at their defaults, while their own settings say otherwise, show that a record was reset. */
const LEGACY_RECOVERY_SIGNAL_FIELDS: readonly string[] = [
  'showAfPoints',
  'showIndexNumbers',
  'sortBy',
  'sortOrder',
];

const GROUPING = 'nikonBurstAutoGroupingEnabled';

const storedTexts = statement<[keys: string], { key: string; value: string | null }>(
  'SELECT key, value FROM settings WHERE key IN (SELECT value FROM json_each(?))',
);
const KEYS = JSON.stringify([
  UI_STATE_SETTING_KEY,
  GROUPING,
  ...LEGACY_READ_ONLY_FIELDS,
  ...LEGACY_RECOVERY_FIELDS,
]);

export function readUiStateSettings(): UiState {
  const texts = new Map(storedTexts.all(KEYS).map(({ key, value }) => [key, value ?? undefined]));
  const record = parseJson(texts.get(UI_STATE_SETTING_KEY));
  const older = readLegacyUiStatePatch(texts);
  if (record) return recoverLegacyPatchIfStoredLooksReset(resolveUiState(record), older);

  const state = resolveUiState(older);
  if (Object.keys(older).length > 0) persistResolvedUiState(state);
  return state;
}

/** Merges what is valid in the patch into the stored state, and returns the whole. */
export function writeUiStateSettings(patch: Partial<UiState>): UiState {
  return inTransaction(() => {
    const state = resolveUiState(readUiStateSettings(), patch);
    persistResolvedUiState(state);
    return state;
  });
}

function persistResolvedUiState(state: UiState): void {
  inTransaction(() => {
    // A newer version may have stored more than is known here.
    const stored = readJsonSetting(UI_STATE_SETTING_KEY);
    const unknown = isPlainObject(stored) ? omit(stored, Object.keys(state)) : {};
    setSetting(UI_STATE_SETTING_KEY, JSON.stringify({ ...state, ...unknown }));
    for (const key of LEGACY_RECOVERY_FIELDS) setSetting(key, String(state[key] ?? ''));
  });
}

function recoverLegacyPatchIfStoredLooksReset(state: UiState, older: Partial<UiState>): UiState {
  const lost = LEGACY_RECOVERY_FIELDS.filter(
    (key) =>
      older[key] !== undefined &&
      older[key] !== DEFAULT_UI_STATE[key] &&
      state[key] === DEFAULT_UI_STATE[key],
  );
  if (lost.filter((key) => LEGACY_RECOVERY_SIGNAL_FIELDS.includes(key)).length < 2) return state;

  const whole = resolveUiState({ ...state, ...Object.fromEntries(lost.map((key) => [key, older[key]])) });
  persistResolvedUiState(whole);
  return whole;
}

function readLegacyUiStatePatch(texts: ReadonlyMap<string, string | undefined>): Partial<UiState> {
  const values = [...LEGACY_READ_ONLY_FIELDS, ...LEGACY_RECOVERY_FIELDS].map((key) => [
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
