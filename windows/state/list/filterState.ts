import { omit, uniq } from 'es-toolkit';
import {
  booleanField,
  defineRecord,
  enumField,
  type Field,
  type Infer,
  listOf,
  nullable,
  numberField,
  required,
  stringField,
} from '../../../common/base/record.ts';
import { nominalRate } from './nominalRate.ts';

/** Stands in a filter's list of values for the files that have none. */
export const NODATA_SENTINEL = '__nodata__';

const ratingFilterRecord = defineRecord({
  /** "lte" leaves out files without stars. */
  mode: required(enumField(['exact', 'gte', 'lte', 'unrated'])),
  /** In stars, from 0. */
  value: required(numberField()),
});
export type RatingFilter = Infer<typeof ratingFilterRecord>;

const strings = listOf(stringField());
/** Filters that were saved long ago may hold the exact rates of clips. */
const frameRates: typeof strings = {
  ...strings,
  parse(value) {
    const rates = strings.parse(value);
    return rates && uniq(rates.map(nominalRate));
  },
};
const anyValue: Field<NonNullable<unknown>> = { default: '', parse: (value) => value ?? undefined };

/** A file passes a list when it has one of the listed values. It is shown when it passes every filter. */
const filterRecord = defineRecord({
  codec: strings,
  colorCategory: strings,
  cameraModel: strings,
  lens: strings,
  resolution: strings,
  fps: frameRates,
  focalLength: strings,
  focusDistance: strings,
  aperture: strings,
  exposureTime: strings,
  iso: strings,
  metadataState: listOf(enumField(['pending', 'noData'])),
  acquisitionState: listOf(enumField(['missing'])),
  /** "*" stands for any characters, "?" for one. */
  fileNamePattern: stringField(),
  /** YYYY-MM-DD, the first and the last day. */
  dateFrom: nullable(stringField()),
  dateTo: nullable(stringField()),
  ratingFilter: nullable(ratingFilterRecord),
  /** Ids, 0 for files without a label. */
  colorLabel: listOf(numberField()),
  customTagIds: strings,
  customTagMode: enumField(['and', 'or'], 'and'),
  customTagUntagged: booleanField(false),
  lutApplied: booleanField(false),
  profile: strings,
  /** Saved filters may hold these four. No file is filtered by them. */
  hasChild: nullable(anyValue),
  hasPet: nullable(anyValue),
  petType: nullable(anyValue),
  sceneType: nullable(anyValue),
  /** What an AI search has found. */
  aiClipPaths: nullable(strings),
  hasCritique: nullable(booleanField()),
  hasEdited: nullable(booleanField()),
  hasGpx: nullable(booleanField()),
});

export type FilterState = Infer<typeof filterRecord>;
export type FilterKey = keyof FilterState;

/** Filters that let every file pass. */
export function createDefaultFilters(): FilterState {
  return { ...filterRecord.default };
}

/** The usable part of saved filters. What an AI search has found belongs to its window, so it is left out. */
export function readSavedFilters(saved: unknown): Partial<FilterState> {
  return omit(filterRecord.parsePatch(saved), ['aiClipPaths']);
}

/** Whether the user has set any filter. The mode of the tag filter alone is none. */
export function hasActiveFilters(filters: FilterState): boolean {
  return filterRecord.keys.some((key) => {
    const value = filters[key];
    if (Array.isArray(value)) return value.length > 0;
    return key !== 'customTagMode' && value !== filterRecord.default[key];
  });
}
