/** In a filter's list of values: the files that have none. */
export const NODATA_SENTINEL = '__nodata__';

const isRatingMode = oneOf('exact', 'gte', 'lte', 'unrated');

export interface RatingFilter {
  /** "lte" leaves out files without stars. */
  mode: 'exact' | 'gte' | 'lte' | 'unrated';
  /** In stars, from 0. */
  value: number;
}

/** What a filter is while it filters nothing, and which saved values it takes. */
interface Rule<Value> {
  readonly unset: () => Value;
  readonly accepts: (value: unknown) => value is Value;
}

/** A file passes a list when it has one of its values, and the whole when it passes every filter. */
const rules = {
  codec: listOf(isText),
  colorCategory: listOf(isText),
  cameraModel: listOf(isText),
  lens: listOf(isText),
  resolution: listOf(isText),
  fps: listOf(isText),
  focalLength: listOf(isText),
  focusDistance: listOf(isText),
  aperture: listOf(isText),
  exposureTime: listOf(isText),
  iso: listOf(isText),
  metadataState: listOf(oneOf('pending', 'noData')),
  acquisitionState: listOf(oneOf('missing')),
  /** "*" stands for any characters, "?" for one. */
  fileNamePattern: single('', isText),
  /** YYYY-MM-DD, the first and the last day. */
  dateFrom: orNull(isText),
  dateTo: orNull(isText),
  ratingFilter: orNull(isRatingFilter),
  /** Ids, 0 for files without a label. */
  colorLabel: listOf(isNumber),
  customTagIds: listOf(isText),
  customTagMode: single('and', oneOf('and', 'or')),
  customTagUntagged: single(false, isBoolean),
  lutApplied: single(false, isBoolean),
  profile: listOf(isText),
  /** Saved filters may hold these four. No file is filtered by them. */
  hasChild: orNull(isPresent),
  hasPet: orNull(isPresent),
  petType: orNull(isPresent),
  sceneType: orNull(isPresent),
  /** What an AI search has found. */
  aiClipPaths: orNull(listOf(isText).accepts),
  hasCritique: orNull(isBoolean),
  hasEdited: orNull(isBoolean),
  hasGpx: orNull(isBoolean),
};

type ValueOf<SomeRule> = SomeRule extends Rule<infer Value> ? Value : never;

export type FilterState = { [Key in keyof typeof rules]: ValueOf<(typeof rules)[Key]> };
export type FilterKey = keyof FilterState;

const ruleOf: { readonly [Key in FilterKey]: Rule<FilterState[Key]> } = rules;
const keys = Object.keys(rules).filter(isFilterKey);

/** Filters that let every file pass. */
export function createDefaultFilters(): FilterState {
  const filters: Partial<FilterState> = {};
  const unset = <Key extends FilterKey>(key: Key) => {
    filters[key] = ruleOf[key].unset();
  };
  keys.forEach(unset);
  if (!isWhole(filters)) throw new Error('A filter has no value to start with');
  return filters;
}

/** The usable part of saved filters. What an AI search has found belongs to its window, so it is left out. */
export function readSavedFilters(saved: unknown): Partial<FilterState> {
  const filters: Partial<FilterState> = {};
  const take = <Key extends FilterKey>(key: Key, value: unknown) => {
    if (ruleOf[key].accepts(value)) filters[key] = value;
  };
  if (typeof saved !== 'object' || saved === null) return filters;
  for (const [key, value] of Object.entries(saved))
    if (isFilterKey(key) && key !== 'aiClipPaths') take(key, value);
  return filters;
}

/** Whether the user has set any filter. The mode of the tag filter alone is none. */
export function hasActiveFilters(filters: FilterState): boolean {
  return keys.some((key) => {
    const value = filters[key];
    if (Array.isArray(value)) return value.length > 0;
    return key !== 'customTagMode' && value !== ruleOf[key].unset();
  });
}

function isWhole(filters: Partial<FilterState>): filters is FilterState {
  return keys.every((key) => filters[key] !== undefined);
}

function isFilterKey(key: string): key is FilterKey {
  return Object.hasOwn(rules, key);
}

function single<Value>(unset: NoInfer<Value>, accepts: Rule<Value>['accepts']): Rule<Value> {
  return { unset: () => unset, accepts };
}

function orNull<Value>(accepts: Rule<Value>['accepts']): Rule<Value | null> {
  return { unset: () => null, accepts: (value) => value === null || accepts(value) };
}

function listOf<Value>(accepts: Rule<Value>['accepts']): Rule<readonly Value[]> {
  return { unset: () => [], accepts: (value) => Array.isArray(value) && value.every(accepts) };
}

function oneOf<const Choice extends string>(...choices: Choice[]) {
  return (value: unknown): value is Choice => choices.some((choice) => choice === value);
}

function isText(value: unknown): value is string {
  return typeof value === 'string';
}

function isNumber(value: unknown): value is number {
  return typeof value === 'number';
}

function isBoolean(value: unknown): value is boolean {
  return typeof value === 'boolean';
}

function isPresent(value: unknown): value is NonNullable<unknown> {
  return value !== null && value !== undefined;
}

function isRatingFilter(value: unknown): value is RatingFilter {
  if (typeof value !== 'object' || value === null || !('mode' in value) || !('value' in value)) return false;
  return isRatingMode(value.mode) && isNumber(value.value);
}
