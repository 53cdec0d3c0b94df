import { isPlainObject, uniq } from 'es-toolkit';
import {
  booleanField,
  defineRecord,
  enumField,
  type Infer,
  listOf,
  nullable,
  numberField,
  refine,
  stringField,
} from '../base/record.ts';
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

const pathOrNull = refine(nullable(stringField()), (path) => path || null);
const uniqueStrings = refine(listOf(stringField(), { dropsInvalid: true }), (items) =>
  uniq(items.filter((item) => item !== '')),
);

/** The interface state that all windows share and that outlives a run, in the order in which it is stored. */
export const uiStateRecord = defineRecord({
  uiAppearance: enumField(UI_APPEARANCE_PREFERENCES, 'system'),
  previewAppearance: enumField(UI_APPEARANCE_PREFERENCES, 'dark'),
  editAppearance: enumField(UI_APPEARANCE_PREFERENCES, 'dark'),
  uiLanguage: enumField(UI_LANGUAGE_PREFERENCES, 'system'),
  thumbSize: numberField({ default: 220, min: 120, max: 400, step: 1 }),
  filterBarExpanded: booleanField(false),
  showFolderPanel: booleanField(true),
  showMetaPanel: booleanField(true),
  showAfPoints: booleanField(false),
  showIndexNumbers: booleanField(false),
  sortBy: enumField(UI_SORT_FIELDS, 'fileName'),
  sortOrder: enumField(['asc', 'desc'], 'asc'),
  activeFolder: pathOrNull,
  mediaMode: enumField(['all', 'movie', 'still'], 'all'),
  folderViewMode: enumField(['tree'], 'tree'),
  initialPreviewZoom: numberField({ default: 1, min: 1, max: 5, step: 0.5 }),
  initialPreviewZoomMode: enumField(['fixed', 'slider'], 'slider'),
  initialPreviewZoomPercent: numberField({ default: 100, min: 1, max: 400, step: 1 }),
  centerOnAfPoint: booleanField(false),
  previewImageMode: enumField(['original', 'edited'], 'edited'),
  remoteOpenMode: enumField(['preview', 'edit'], 'preview'),
  showPreviewFilmstrip: booleanField(true),
  showPreviewRightPanel: booleanField(true),
  showEditFilmstrip: booleanField(true),
  showEditRightPanel: booleanField(true),
  filmstripThumbSize: numberField({ default: 80, min: 40, max: 240, step: 1 }),
  displayMemoryBudget: { default: DEFAULT_DISPLAY_MEMORY_BUDGET, parse: normalizeDisplayMemoryBudget },
  invertEditWheelDirection: booleanField(false),
  expandedFolderPaths: uniqueStrings,
  selectedFilePath: pathOrNull,
  /** The file at the start of the top visible grid row, and how much of that row is scrolled past. */
  gridScrollAnchorFilePath: pathOrNull,
  gridScrollOffsetRatio: numberField({ default: 0, min: 0, max: 0.999 }),
  multiWindowEnabled: booleanField(false),
  restoreLastSession: booleanField(false),
  nikonBurstAutoStackingEnabled: booleanField(false),
  mediaStackExpandedIds: uniqueStrings,
});

export type UiState = Infer<typeof uiStateRecord>;
export type UiStateKey = keyof UiState;

export const DEFAULT_UI_STATE: Readonly<UiState> = uiStateRecord.default;

/** The valid part of any value. What can't be used is left out, so that the value beneath it stays. */
export function normalizeUiStatePatch(value: unknown): Partial<UiState> {
  if (!isPlainObject(value)) return {};
  const patch = uiStateRecord.parsePatch(value);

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
