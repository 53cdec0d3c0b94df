import { UI_APPEARANCE_PREFERENCES } from './appearance.ts';
import { UI_LANGUAGE_PREFERENCES } from './language.ts';
import { DEFAULT_DISPLAY_MEMORY_BUDGET, normalizeDisplayMemoryBudget } from './memoryBudget.ts';

export const UI_SORT_FIELDS = [
  'fileName',
  'date',
  'cameraModel',
  'lens',
  'focalLength',
  'format',
  'resolution',
  'duration',
  'fileSize',
  'fps',
  'rating',
] as const;
export type UiSortField = (typeof UI_SORT_FIELDS)[number];

/** What a key starts with, and what it makes of a given value: undefined when it can't be used. */
interface Rule<Value> {
  readonly initial: Value;
  readonly accept: (value: unknown) => Value | undefined;
}

/** The interface state that all windows share and that outlives a run, in the order in which it is stored. */
const rules = {
  uiAppearance: oneOf(UI_APPEARANCE_PREFERENCES, 'system'),
  previewAppearance: oneOf(UI_APPEARANCE_PREFERENCES, 'dark'),
  editAppearance: oneOf(UI_APPEARANCE_PREFERENCES, 'dark'),
  uiLanguage: oneOf(UI_LANGUAGE_PREFERENCES, 'system'),
  thumbSize: numberWithin(120, 400, 220, { step: 1 }),
  filterBarExpanded: flag(false),
  showFolderPanel: flag(true),
  showMetaPanel: flag(true),
  showAfPoints: flag(false),
  showIndexNumbers: flag(false),
  sortBy: oneOf(UI_SORT_FIELDS, 'fileName'),
  sortOrder: oneOf(['asc', 'desc'], 'asc'),
  activeFolder: pathOrNone(),
  mediaMode: oneOf(['all', 'movie', 'still'], 'all'),
  folderViewMode: oneOf(['tree'], 'tree'),
  initialPreviewZoom: numberWithin(1, 5, 1, { step: 0.5 }),
  initialPreviewZoomMode: oneOf(['fixed', 'slider'], 'slider'),
  initialPreviewZoomPercent: numberWithin(1, 400, 100, { step: 1 }),
  centerOnAfPoint: flag(false),
  previewImageMode: oneOf(['original', 'edited'], 'edited'),
  remoteOpenMode: oneOf(['preview', 'edit'], 'preview'),
  showPreviewFilmstrip: flag(true),
  showPreviewRightPanel: flag(true),
  showEditFilmstrip: flag(true),
  showEditRightPanel: flag(true),
  filmstripThumbSize: numberWithin(40, 240, 80, { step: 1 }),
  displayMemoryBudget: { initial: DEFAULT_DISPLAY_MEMORY_BUDGET, accept: normalizeDisplayMemoryBudget },
  invertEditWheelDirection: flag(false),
  expandedFolderPaths: distinctTexts(),
  selectedFilePath: pathOrNone(),
  /** The file at the start of the top visible grid row, and how much of that row is scrolled past. */
  gridScrollAnchorFilePath: pathOrNone(),
  gridScrollOffsetRatio: numberWithin(0, 0.999, 0),
  multiWindowEnabled: flag(false),
  restoreLastSession: flag(false),
  nikonBurstAutoStackingEnabled: flag(false),
  mediaStackExpandedIds: distinctTexts(),
};

type ValueOf<SomeRule> = SomeRule extends Rule<infer Value> ? Value : never;

export type UiState = { [Key in keyof typeof rules]: ValueOf<(typeof rules)[Key]> };
export type UiStateKey = keyof UiState;

const ruleOf: { readonly [Key in UiStateKey]: Rule<UiState[Key]> } = rules;
const keys = Object.keys(rules).filter((key): key is UiStateKey => key in rules);

export const DEFAULT_UI_STATE: Readonly<UiState> = Object.freeze(initialState());

/** The valid part of any value. What can't be used is left out, so that the value beneath it stays. */
export function normalizeUiStatePatch(value: unknown): Partial<UiState> {
  const patch: Partial<UiState> = {};
  if (!isRecord(value)) return patch;
  for (const key of keys) take(patch, key, value[key]);

  // Earlier versions knew only the fixed zoom, and called stacks groups.
  if (patch.initialPreviewZoom !== undefined) patch.initialPreviewZoomMode ??= 'fixed';
  const grouping = value.nikonBurstAutoGroupingEnabled;
  if (typeof grouping === 'boolean') patch.nikonBurstAutoStackingEnabled ??= grouping;
  return patch;
}

/** The defaults, overlaid by what is valid in each of the given values in turn. */
export function resolveUiState(...values: unknown[]): UiState {
  const state = { ...DEFAULT_UI_STATE };
  for (const value of values) Object.assign(state, normalizeUiStatePatch(value));
  return state;
}

function take<Key extends UiStateKey>(patch: Partial<UiState>, key: Key, value: unknown): void {
  if (value === undefined) return;
  const accepted = ruleOf[key].accept(value);
  if (accepted !== undefined) patch[key] = accepted;
}

function initialState(): UiState {
  const state: Partial<UiState> = {};
  const start = <Key extends UiStateKey>(key: Key) => {
    state[key] = ruleOf[key].initial;
  };
  keys.forEach(start);
  if (!isWhole(state)) throw new Error('A key of the interface state has no initial value');
  return state;
}

function isWhole(state: Partial<UiState>): state is UiState {
  return keys.every((key) => state[key] !== undefined);
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function flag(initial: boolean): Rule<boolean> {
  return { initial, accept: (value) => (typeof value === 'boolean' ? value : undefined) };
}

function oneOf<const Choice extends string>(
  choices: readonly Choice[],
  initial: NoInfer<Choice>,
): Rule<Choice> {
  return { initial, accept: (value) => choices.find((choice) => choice === value) };
}

/** Rounded to a multiple of the step, halves up; without a step, not rounded. */
function numberWithin(
  least: number,
  most: number,
  initial: number,
  { step }: { step?: number } = {},
): Rule<number> {
  return {
    initial,
    accept(value) {
      if (typeof value !== 'number' || !Number.isFinite(value)) return undefined;
      const rounded = step === undefined ? value : Math.round(value / step) * step;
      return Math.min(most, Math.max(least, rounded));
    },
  };
}

function pathOrNone(): Rule<string | null> {
  return {
    initial: null,
    accept: (value) => (typeof value === 'string' || value === null ? value || null : undefined),
  };
}

function distinctTexts(): Rule<readonly string[]> {
  const isText = (item: unknown): item is string => typeof item === 'string' && item !== '';
  return {
    initial: Object.freeze([]),
    accept: (value) => (Array.isArray(value) ? [...new Set(value.filter(isText))] : undefined),
  };
}
