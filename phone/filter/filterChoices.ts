/** What the filter sheet offers for a filter and a search, as plain records. */

import { sumBy, union, xor } from 'es-toolkit';
import { COLOR_LABELS } from '../../common/library/colorLabels.ts';
import { formatExposureTime } from '../../common/metadata/exposureTime.ts';
import {
  REMOTE_NODATA_SENTINEL,
  REMOTE_SHOT_EXIF_FIELDS,
  type RemoteLibraryFilter,
  type RemoteShotExifField,
  remoteFiltersActive,
} from '../../common/remote/filters.ts';
import type { RemoteFilterAnswer } from '../../common/remote/library.ts';
import { UNKNOWN_TAG_COLOR } from '../marks/tagLook.ts';

/**
 * A list given here replaces the whole list in the filter, so a change must carry the values that
 * are to stay.
 */
export type FilterChange = Partial<RemoteLibraryFilter>;

export interface Choice {
  label: string;
  isChosen: boolean;
  /** What a tap does. */
  change: FilterChange;
  color?: string;
  count?: number;
  /** Further words under which a search finds it. */
  words?: string;
}

export interface ChipSection {
  title: string;
  choices: Choice[];
  emptyText: string;
}

/**
 * `hasChosen` may be true while no row is chosen, since a chosen value can be missing from the
 * candidates or from the search result.
 */
export interface ShotAxis {
  field: RemoteShotExifField;
  titles: readonly [english: string, japanese: string];
  hasChosen: boolean;
  choices: Choice[];
}

export interface Offer {
  filters: RemoteLibraryFilter;
  answer: Pick<RemoteFilterAnswer, 'filterOptions' | 'shotExifCandidates' | 'customTagSettings'>;
  query: string;
}

/**
 * Extra words under which a search finds all values of a field. They are matched as parts of
 * words, together with the title and the field name itself.
 */
const FILTER_OPTION_ALIASES = {
  cameraModels: 'camera model body カメラ ボディ',
  lenses: 'lens レンズ',
  codecs: 'format codec file 形式 フォーマット',
  resolutions: 'resolution size 解像度 サイズ',
  apertures: 'aperture f-stop f value f値 絞り',
  exposureTimes: 'shutter speed exposure time ss シャッター 速度',
  isos: 'iso sensitivity 感度',
  focalLengths: 'focal length fl mm 焦点 距離',
  ratings: 'rating star stars レーティング 星',
  colorLabels: 'color label colour 色 ラベル',
  customTagIds: 'custom tag c.tag ctag tag タグ',
  edited: 'edit edited unedited 編集 未編集',
};
type SearchedField = keyof typeof FILTER_OPTION_ALIASES;

const SHOT_EXIF_TITLES = {
  focalLengths: ['Focal Length', '焦点距離'],
  apertures: ['Aperture', '絞り値'],
  exposureTimes: ['Shutter Speed', 'シャッター'],
  isos: ['ISO', 'ISO'],
} as const;

const EQUIPMENT_FIELDS = [
  ['cameraModels', 'Camera'],
  ['lenses', 'Lens'],
  ['codecs', 'Format'],
  ['resolutions', 'Resolution'],
] as const;

const EDIT_STATES = [
  ['all', 'All'],
  ['edited', 'Edited'],
  ['unedited', 'Unedited'],
] as const;

/**
 * Stands in for a color label whose id is not in the list of known labels.
 */
const NO_COLOR = { name: 'No color', color: '#71717a' };

/**
 * Each single field counts one when set, and each list counts its values. Whatever is not taken
 * out by name lands in `lists`, so a new field that is not a list has to be named here, or its
 * length would be added.
 */
export function filterActiveCount({
  fileName,
  dateFrom,
  dateTo,
  edited,
  ...lists
}: RemoteLibraryFilter): number {
  const singles = [fileName, dateFrom, dateTo, edited !== 'all'].filter(Boolean);
  return singles.length + sumBy(Object.values(lists), ({ length }) => length);
}

/**
 * An inactive filter becomes an empty string instead of a JSON record of defaults.
 */
export const filtersQueryValue = (filters: RemoteLibraryFilter) =>
  remoteFiltersActive(filters) ? JSON.stringify(filters) : '';

/**
 * Without a total the count stands alone: 0 of 0 gives "All photos · 0 photos", while 3 of 9 gives
 * "3 / 9 photos".
 */
export function summaryText(filters: RemoteLibraryFilter, filteredCount: number, totalCount: number): string {
  const chosen = filterActiveCount(filters);
  const counts = totalCount > 0 ? `${filteredCount} / ${totalCount}` : filteredCount;
  return `${chosen > 0 ? `${chosen} filters selected` : 'All photos'} · ${counts} photos`;
}

/**
 * NFKC turns full-width letters and digits into plain ones, so "２４" and "24" compare equal. Query
 * and text both have to pass through here.
 */
const searchable = (text: string) => text.normalize('NFKC').toLocaleLowerCase();

export const isSearching = (query: string) => query.trim() !== '';

/** What is chosen stays in sight, whatever is searched. */
function found(choices: Choice[], field: SearchedField, title: string, query: string): Choice[] {
  // All words must occur, in any order. An empty query, or a space at either end, yields an empty
  // word, which every text contains, so it excludes nothing.
  const wanted = searchable(query).split(/\s+/);
  return choices.filter(({ label, words = '', isChosen, change }) => {
    const text = searchable([title, field, FILTER_OPTION_ALIASES[field], label, words].join(' '));
    // "All" is the edit state that filters nothing, so being chosen does not keep it in sight. For
    // choices of other fields `change.edited` is undefined and the test passes.
    return (isChosen && change.edited !== 'all') || wanted.every((word) => text.includes(word));
  });
}

/**
 * A section without choices disappears during a search, but otherwise stays and shows its empty
 * text.
 */
function section(field: SearchedField, title: string, all: Choice[], query: string): ChipSection[] {
  const choices = found(all, field, title, query);
  const emptyText = field === 'customTagIds' ? 'No tags' : 'No values';
  return choices.length === 0 && isSearching(query) ? [] : [{ title, choices, emptyText }];
}

/** The offered values of a field, then the chosen ones that are no longer offered. */
function listChoices<Value>(
  field: SearchedField,
  offered: readonly Value[],
  chosen: readonly Value[],
  describe: (value: Value) => Pick<Choice, 'label' | 'color' | 'words'>,
): Choice[] {
  // A tap toggles one value and keeps the rest: with 3 chosen, tapping 5 gives [3, 5], and tapping
  // 3 gives an empty list. The description is spread last, so it may replace the default search
  // words.
  return union(offered, chosen).map((value) => ({
    words: String(value),
    isChosen: chosen.includes(value),
    change: { [field]: xor(chosen, [value]) },
    ...describe(value),
  }));
}

/** The sections above the board of shot values. */
export function markSections(offer: Offer): ChipSection[] {
  const { filters, answer, query } = offer;
  const { ratings, colorLabels } = answer.filterOptions;
  // A rating of 0 repeats the star zero times, and the empty result falls through to "Unrated".
  const stars = listChoices('ratings', ratings, filters.ratings, (rating) => ({
    label: '★'.repeat(rating) || 'Unrated',
  }));
  const labels = listChoices('colorLabels', colorLabels, filters.colorLabels, (colorId) => {
    const { name, color } = COLOR_LABELS.find(({ id }) => id === colorId) ?? NO_COLOR;
    return { label: name, color };
  });
  // These exclude each other, so a tap sets the state instead of toggling it, and tapping the
  // chosen one changes nothing.
  const states = EDIT_STATES.map(([edited, label]) => ({
    label,
    isChosen: edited === filters.edited,
    change: { edited },
  }));
  return [
    ...section('ratings', 'Rating', stars, query),
    ...section('colorLabels', 'Color label', labels, query),
    ...section('edited', 'Edit', states, query),
    ...tagSection(offer),
  ];
}

function tagSection({ filters, answer: { filterOptions, customTagSettings }, query }: Offer): ChipSection[] {
  // The tags of the answer come first, so their description and color win over the settings for
  // the same id. The settings serve to describe chosen tags that are no longer offered.
  const defined = [...filterOptions.customTags, ...customTagSettings.tags];
  const offered = filterOptions.customTags.map(({ id }) => id);
  const choices = listChoices('customTagIds', offered, filters.customTagIds, (tagId) => {
    // A tag that is defined nowhere shows its id as its code, in the color for unknown tags.
    const {
      code = tagId,
      description,
      color = UNKNOWN_TAG_COLOR,
    } = defined.find(({ id }) => id === tagId) ?? {};
    return { label: description ? `${code} · ${description}` : code, color };
  });
  // With tags switched off the section still appears while there are choices, so a tag that is
  // chosen can also be taken out of the filter.
  return customTagSettings.enabled || choices.length > 0
    ? section('customTagIds', 'Custom tag', choices, query)
    : [];
}

/** The sections below the board. */
export function equipmentSections({ filters, answer, query }: Offer): ChipSection[] {
  return EQUIPMENT_FIELDS.flatMap(([field, title]) => {
    const choices = listChoices(field, answer.filterOptions[field], filters[field], (label) => ({ label }));
    return section(field, title, choices, query);
  });
}

/** An axis takes one value at a time. */
export function shotAxes({ filters, answer, query }: Offer): ShotAxis[] {
  return REMOTE_SHOT_EXIF_FIELDS.map((field) => {
    const titles = SHOT_EXIF_TITLES[field];
    // A tap replaces the chosen value, and a second tap on the same row keeps it. Unlike in
    // listChoices, chosen values that are not candidates get no row; `hasChosen` keeps such an
    // axis visible in a search so that it can be cleared.
    const rows = answer.shotExifCandidates[field].map(({ value, count }) => ({
      label: shotExifValueLabel(field, value),
      words: value,
      count,
      isChosen: filters[field].includes(value),
      change: { [field]: [value] },
    }));
    const choices = found(rows, field, titles.join(' '), query);
    return { field, titles, hasChosen: filters[field].length > 0, choices };
  }).filter(({ choices, hasChosen }) => !isSearching(query) || hasChosen || choices.length > 0);
}

/**
 * The sentinel is tested first, since it can occur in any field and is neither an ISO number nor
 * an exposure time. "100" becomes "ISO 100" and "1/250" becomes "1/250 s", while "24 mm" stays as
 * it is.
 */
function shotExifValueLabel(field: RemoteShotExifField, value: string): string {
  if (value === REMOTE_NODATA_SENTINEL) return 'nodata';
  if (field === 'isos') return `ISO ${value}`;
  return field === 'exposureTimes' ? formatExposureTime(value) : value;
}
