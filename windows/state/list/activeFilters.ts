import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { hasUsableMetadata } from '../../../common/metadata/fileMetadata.ts';
import { captureDayOf } from './captureTime.ts';
import type { AcquisitionStatus, FileListInputs, MetadataStatus } from './fileListInputs.ts';
import { type FilterState, NODATA_SENTINEL, type RatingFilter } from './filterState.ts';
import type { Lookup, PathSet } from './lookup.ts';
import { metadataStateOf } from './metadataState.ts';
import { canBeMissing, VALUE_FIELDS, type ValueField, valueFields } from './valueFields.ts';

type FileTest = (file: FileEntry, metadata: FileMetadata | undefined) => boolean;

/** A filter that is set. */
export interface ActiveFilter {
  /** All that its answers depend on besides a file and its metadata. */
  from: readonly unknown[];
  createTest: () => FileTest;
}

type FilterInputs = Omit<FileListInputs, 'files' | 'sortBy' | 'sortOrder' | 'activeFolder' | 'mediaMode'>;

/** The filters that are set and need no metadata. */
export function markFilters(state: FilterInputs): ActiveFilter[] {
  const { aiClipPaths, ratingFilter, colorLabel, lutApplied, hasCritique, hasEdited, hasGpx } = state.filters;
  const { customTagIds, customTagMode, customTagUntagged } = state.filters;
  const hasCustomTags = state.customTagSettings.enabled;
  return [
    aiClipPaths?.length && activeFilter(isListed, aiClipPaths),
    ratingFilter && activeFilter(hasRating, ratingFilter, state.fileRatings),
    colorLabel.length > 0 && activeFilter(hasColorLabel, colorLabel, state.fileColorLabels),
    hasCustomTags && customTagUntagged && activeFilter(isUntagged, state.fileCustomTags),
    hasCustomTags &&
      customTagIds.length > 0 &&
      activeFilter(matchesCustomTagFilter, customTagIds, customTagMode, state.fileCustomTags),
    lutApplied && activeFilter(isIn, state.fileLuts, true),
    hasCritique !== null && activeFilter(isIn, state.critiquedFilePaths, hasCritique),
    hasEdited !== null && activeFilter(isIn, state.editedFilePaths, hasEdited),
    hasGpx !== null && activeFilter(isIn, state.gpxFilePaths, hasGpx),
  ].filter((filter) => !!filter);
}

/** The filters that are set and read metadata, except for the value filters. */
export function metadataFilters(state: FilterInputs): ActiveFilter[] {
  const { dateFrom, dateTo, acquisitionState, metadataState } = state.filters;
  return [
    (dateFrom ?? dateTo) !== null && activeFilter(isWithinDays, dateFrom, dateTo),
    acquisitionState.length > 0 && activeFilter(matchesAcquisitionFilter, state.acquisitionStatusMap),
    metadataState.length > 0 &&
      activeFilter(
        matchesMetadataStateFilter,
        metadataState,
        state.metadataStatusMap,
        state.thumbPathMap,
        state.acquisitionStatusMap,
      ),
  ].filter((filter) => !!filter);
}

/** The value filters that are set. Each lets files pass that have one of the chosen values, such as some lenses. */
export function valueFilters(filters: FilterState): (ActiveFilter & { field: ValueField })[] {
  return valueFields
    .filter((field) => filters[field].length > 0)
    .map((field) => ({ field, ...activeFilter(hasValue, field, filters[field]) }));
}

function activeFilter<From extends unknown[]>(
  createTest: (...from: From) => FileTest,
  ...from: From
): ActiveFilter {
  return { from: [createTest, ...from], createTest: () => createTest(...from) };
}

function isListed(paths: readonly string[]): FileTest {
  const listed = new Set(paths);
  return ({ filePath }) => listed.has(filePath);
}

function isIn(paths: PathSet, isWanted: boolean): FileTest {
  return ({ filePath }) => paths.has(filePath) === isWanted;
}

function hasRating({ mode, value }: RatingFilter, ratings: Lookup<number>): FileTest {
  const accepts = {
    exact: (stars: number) => stars === value,
    gte: (stars: number) => stars >= value,
    lte: (stars: number) => stars > 0 && stars <= value,
    unrated: (stars: number) => stars === 0,
  }[mode];
  return ({ filePath }) => accepts(ratings.get(filePath) ?? 0);
}

function hasColorLabel(colorIds: readonly number[], labels: Lookup<number>): FileTest {
  return ({ filePath }) => colorIds.includes(labels.get(filePath) ?? 0);
}

function isUntagged(tags: Lookup<readonly string[]>): FileTest {
  return ({ filePath }) => !tags.get(filePath)?.length;
}

function matchesCustomTagFilter(
  tagIds: readonly string[],
  mode: FilterState['customTagMode'],
  tags: Lookup<readonly string[]>,
): FileTest {
  return ({ filePath }) => {
    const isSet = (tagId: string) => tags.get(filePath)?.includes(tagId) ?? false;
    return mode === 'or' ? tagIds.some(isSet) : tagIds.every(isSet);
  };
}

function isWithinDays(from: string | null, to: string | null): FileTest {
  return (_, metadata) => {
    if (!metadata?.creationTime) return false;
    const day = captureDayOf(metadata.creationTime);
    return day >= (from ?? day) && day <= (to ?? day);
  };
}

/** Files that lack metadata, a thumbnail or their scrub strip, and can be reached to make it. */
export function matchesAcquisitionFilter(statuses: Lookup<AcquisitionStatus>): FileTest {
  return ({ filePath, isOffline }, metadata) => {
    if (isOffline) return false;
    const status = statuses.get(filePath);
    return (
      !hasUsableMetadata(metadata) || status?.thumbnailReady === false || status?.scrubStatus === 'missing'
    );
  };
}

function matchesMetadataStateFilter(
  wanted: readonly MetadataStatus[],
  statuses: Lookup<MetadataStatus>,
  thumbPaths: Lookup<string>,
  acquisitions: Lookup<AcquisitionStatus>,
): FileTest {
  return ({ filePath, isOffline }, metadata) => {
    if (isOffline) return false;
    const state = metadataStateOf(
      metadata,
      statuses.get(filePath),
      thumbPaths.get(filePath),
      acquisitions.get(filePath),
    );
    return state !== 'loaded' && wanted.includes(state);
  };
}

/** The sentinel matches files without a value, in the fields that allow it. */
function hasValue(field: ValueField, wanted: readonly string[]): FileTest {
  const values = new Set(wanted);
  const acceptsNone = values.delete(NODATA_SENTINEL) && canBeMissing(field);
  return (file, metadata) => {
    const value = VALUE_FIELDS[field](file, metadata);
    return value === null ? acceptsNone : values.has(value);
  };
}
