import { createMemoizer } from '../../../common/base/memoize.ts';
import { valueFilters } from './activeFilters.ts';
import type { FileListInputs } from './fileListInputs.ts';
import { getFacetBaseFiles } from './filteredFiles.ts';
import { type FilterState, NODATA_SENTINEL } from './filterState.ts';
import { canBeMissing, VALUE_FIELDS, type ValueField } from './valueFields.ts';
import { compareValues } from './valueOrder.ts';

/** A value and the number of files that have it. */
export interface ValueCount {
  value: string;
  count: number;
}

const FACETS = [
  'codec',
  'colorCategory',
  'cameraModel',
  'lens',
  'resolution',
  'fps',
  'focalLength',
  'profile',
] as const satisfies ValueField[];
const SHOT_EXIF = [
  'focalLength',
  'focusDistance',
  'aperture',
  'exposureTime',
  'iso',
] as const satisfies ValueField[];

type Counts<Field extends ValueField = ValueField> = { readonly [Name in Field]?: readonly ValueCount[] };
/** What the lists of the filter bar offer, each for the filter of its name. */
export type FilterFacetValues = Counts<(typeof FACETS)[number]>;
/** What pictures were taken with, each for the filter of its name. */
export type ShotExifCandidates = Counts<(typeof SHOT_EXIF)[number]>;
/** The values that are chosen in the dialog, but not applied yet. */
export type ShotExifDraft = Pick<FilterState, (typeof SHOT_EXIF)[number]>;

const remembered = createMemoizer<Counts>((some, others) => JSON.stringify(some) === JSON.stringify(others));

/** The values and counts for the filter bar. Slow: several frames in a large library. */
export function getUniqueValues(state: FileListInputs): FilterFacetValues {
  return collectValueCounts(FACETS, state);
}

/** The values and counts for the shot-EXIF dialog, with its draft overriding the filters. Equally slow. */
export function getShotExifCandidates(state: FileListInputs, draft: ShotExifDraft): ShotExifCandidates {
  return collectValueCounts(SHOT_EXIF, { ...state, filters: { ...state.filters, ...draft } });
}

/** A field counts the files that pass all filters but its own, so that further values of it can be chosen. */
function collectValueCounts(fields: readonly ValueField[], state: FileListInputs): Counts {
  const files = getFacetBaseFiles(state);
  const active = valueFilters(state.filters);
  return remembered([fields, files, state.fileMetadataMap, ...active.flatMap(({ from }) => from)], () => {
    const tests = active.map(({ field, createTest }) => ({ field, passes: createTest() }));
    const counters = fields.map((field) => ({ field, countOf: new Map<string | null, number>() }));

    for (const file of files) {
      const metadata = state.fileMetadataMap.get(file.filePath);
      const [failed, another] = tests.filter(({ passes }) => !passes(file, metadata));
      if (another) continue;
      for (const { field, countOf } of counters) {
        if (failed && failed.field !== field) continue;
        const value = VALUE_FIELDS[field](file, metadata);
        countOf.set(value, (countOf.get(value) ?? 0) + 1);
      }
    }
    return Object.fromEntries(
      counters.map(({ field, countOf }) => [field, sortedValueCounts(field, countOf)]),
    );
  });
}

/** Files without a value stand last, as one more to choose. */
function sortedValueCounts(field: ValueField, countOf: ReadonlyMap<string | null, number>): ValueCount[] {
  const compare = compareValues(field);
  const without = canBeMissing(field) ? countOf.get(null) : undefined;
  return [
    ...[...countOf]
      .flatMap(([value, count]) => (value ? { value, count } : []))
      .sort((a, b) => compare(a.value, b.value)),
    ...(without ? [{ value: NODATA_SENTINEL, count: without }] : []),
  ];
}
