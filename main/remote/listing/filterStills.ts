// Which stills pass a filter, and what each of its fields has to offer, all in one pass.
import { pick } from 'es-toolkit';
import type { CustomTagSettings } from '../../../common/library/customTags.ts';
import { createNameMatcher } from '../../../common/library/namePattern.ts';
import {
  MARK_VALUES,
  REMOTE_NODATA_SENTINEL,
  REMOTE_VALUE_FIELDS,
  type RemoteFilterOptions,
  type RemoteLibraryFilter,
  type RemoteShotExifCandidates,
  type RemoteValueField,
} from '../../../common/remote/filters.ts';
import type { Still } from './stills.ts';
import { VALUE_ORDERS } from './valueOrder.ts';

export interface Filtered {
  /** In their given order. */
  kept: Still[];
  filterOptions: RemoteFilterOptions;
  shotExifCandidates: RemoteShotExifCandidates;
}

/** A field with a list of choices. It counts the values of the stills that no other field keeps out. */
interface Facet<Value> {
  passes(still: Still): boolean;
  count(still: Still): void;
  counts: Map<Value, number>;
}

export function filterStills(
  stills: readonly Still[],
  filter: RemoteLibraryFilter,
  tagSettings: CustomTagSettings,
): Filtered {
  const values = new Map(REMOTE_VALUE_FIELDS.map((field) => [field, valueFacet(field, filter)]));
  const ratings = facetOf(filter.ratings, ({ rating }) => [rating]);
  const labels = facetOf(filter.colorLabels, ({ colorLabel }) => [colorLabel]);
  const tags = facetOf(filter.customTagIds, ({ tagIds }) => tagIds);
  const kept = countFacets(stills.filter(plainTestOf(filter)), [...values.values(), ratings, labels, tags]);

  const countsOf = (field: RemoteValueField) => sortedCounts(field, values.get(field)?.counts ?? new Map());
  const offered = (field: RemoteValueField) =>
    countsOf(field).flatMap(({ value }) => (value === REMOTE_NODATA_SENTINEL ? [] : value));
  return {
    kept,
    filterOptions: {
      cameraModels: offered('cameraModels'),
      lenses: offered('lenses'),
      codecs: offered('codecs'),
      resolutions: offered('resolutions'),
      apertures: offered('apertures'),
      exposureTimes: offered('exposureTimes'),
      isos: offered('isos'),
      focalLengths: offered('focalLengths'),
      ratings: MARK_VALUES.filter((mark) => ratings.counts.has(mark)),
      colorLabels: MARK_VALUES.filter((mark) => labels.counts.has(mark)),
      customTags: tagSettings.tags
        .filter(({ id }) => tagSettings.enabled && tags.counts.has(id))
        .map((tag) => pick(tag, ['id', 'code', 'description', 'color'])),
    },
    shotExifCandidates: {
      focalLengths: countsOf('focalLengths'),
      apertures: countsOf('apertures'),
      exposureTimes: countsOf('exposureTimes'),
      isos: countsOf('isos'),
    },
  };
}

/** Answers the stills that pass every facet. */
function countFacets(stills: readonly Still[], facets: readonly Facet<unknown>[]): Still[] {
  return stills.filter((still) => {
    const [failed, alsoFailed] = facets.filter((facet) => !facet.passes(still));
    if (!failed) for (const facet of facets) facet.count(still);
    else if (!alsoFailed) failed.count(still);
    return !failed;
  });
}

const valueFacet = (field: RemoteValueField, filter: RemoteLibraryFilter) =>
  facetOf(filter[field], (still) => [still[field] || REMOTE_NODATA_SENTINEL]);

function facetOf<Value>(
  chosen: readonly Value[],
  valuesOf: (still: Still) => readonly Value[],
): Facet<Value> {
  const wanted = new Set(chosen);
  const counts = new Map<Value, number>();
  return {
    counts,
    passes: (still) => wanted.size === 0 || valuesOf(still).some((value) => wanted.has(value)),
    count(still) {
      for (const value of valuesOf(still)) counts.set(value, (counts.get(value) ?? 0) + 1);
    },
  };
}

function sortedCounts(field: RemoteValueField, counts: ReadonlyMap<string, number>) {
  const lacks = (value: string) => Number(value === REMOTE_NODATA_SENTINEL);
  return [...counts]
    .sort(([a], [b]) => lacks(a) - lacks(b) || VALUE_ORDERS[field](a, b))
    .map(([value, count]) => ({ value, count }));
}

/** For the parts of the filter that offer no choices. */
function plainTestOf({ fileName, dateFrom, dateTo, edited }: RemoteLibraryFilter): (still: Still) => boolean {
  const matchesName = nameTestOf(fileName);
  // A bound that is missing or no real day becomes NaN, and no time is before or after that.
  const [first, last] = [Date.parse(`${dateFrom}T00:00:00.000`), Date.parse(`${dateTo}T23:59:59.999`)];
  const isInRange = (date: number | null) =>
    date === null ? !dateFrom && !dateTo : !(date < first) && !(date > last);
  return ({ name, date, hasEdit }) =>
    (edited === 'all' || hasEdit === (edited === 'edited')) && isInRange(date) && matchesName(name);
}

function nameTestOf(query: string): (name: string) => boolean {
  if (query === '') return () => true;
  if (!/[*?]/.test(query)) return createNameMatcher(query);
  // A pattern is for the whole name. No name holds a slash, so slashes can stand for its two ends.
  const matches = createNameMatcher(`/${query}/`);
  return (name) => matches(`/${name}/`);
}
