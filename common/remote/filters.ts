/** The filter that a phone sends with its requests, and the choices that it is offered. */
import { uniq } from 'es-toolkit';
import { parseRecordJson } from '../base/json.ts';
import { looseNumber } from '../base/numbers.ts';
import { defineRecord, enumField, type Field, type Infer, nullable, refine } from '../base/record.ts';
import type { CustomTag } from '../library/customTags.ts';

/** In a list of values, it selects the files that lack the value. */
export const REMOTE_NODATA_SENTINEL = '__nodata__';

export const REMOTE_VALUE_FIELDS = [
  'cameraModels',
  'lenses',
  'codecs',
  'resolutions',
  'apertures',
  'exposureTimes',
  'isos',
  'focalLengths',
] as const;
export type RemoteValueField = (typeof REMOTE_VALUE_FIELDS)[number];

export const REMOTE_SHOT_EXIF_FIELDS = ['focalLengths', 'apertures', 'exposureTimes', 'isos'] as const;
export type RemoteShotExifField = (typeof REMOTE_SHOT_EXIF_FIELDS)[number];

const cut = (value: unknown, length: number) =>
  typeof value === 'string' ? value.trim().slice(0, length) : '';

const text = (length: number): Field<string> => ({ default: '', parse: (value) => cut(value, length) });

const day = nullable(refine(text(10), (value) => (/^\d{4}-\d{2}-\d{2}$/.test(value) ? value : undefined)));

const texts = (length: number, count: number): Field<readonly string[]> => ({
  default: Object.freeze([]),
  parse: (value) =>
    Array.isArray(value)
      ? uniq(value.map((item) => cut(item, length)).filter(Boolean)).slice(0, count)
      : undefined,
});

/** 0 is no rating and no label. */
export const MARK_VALUES = [0, 1, 2, 3, 4, 5];

const marks: Field<readonly number[]> = {
  default: Object.freeze([]),
  parse: (value) =>
    Array.isArray(value)
      ? MARK_VALUES.filter((mark) => value.some((item) => looseNumber(item) === mark))
      : undefined,
};

const values = texts(180, 160);

export const remoteFilterRecord = defineRecord({
  /** A part of the name, or a pattern of all of it with "*" and "?". */
  fileName: text(120),
  /** Local days as YYYY-MM-DD, both included. */
  dateFrom: day,
  dateTo: day,
  cameraModels: values,
  lenses: values,
  codecs: values,
  resolutions: values,
  apertures: values,
  exposureTimes: values,
  isos: values,
  focalLengths: values,
  ratings: marks,
  colorLabels: marks,
  customTagIds: texts(48, 80),
  edited: enumField(['all', 'edited', 'unedited']),
});

export type RemoteLibraryFilter = Infer<typeof remoteFilterRecord>;

export const createDefaultRemoteFilters = (): RemoteLibraryFilter => remoteFilterRecord.normalize(null);

export const normalizeRemoteFilters = (json: string | null | undefined): RemoteLibraryFilter =>
  remoteFilterRecord.normalize(parseRecordJson(json));

export function remoteFiltersActive({ edited, ...others }: RemoteLibraryFilter): boolean {
  return edited !== 'all' || Object.values(others).some((value) => value !== null && value.length > 0);
}

/** Each field offers the values of the stills that pass all other fields. */
export interface RemoteFilterOptions extends Record<RemoteValueField, string[]> {
  ratings: number[];
  colorLabels: number[];
  customTags: Omit<CustomTag, 'order'>[];
}

export type RemoteShotExifCandidates = Record<RemoteShotExifField, { value: string; count: number }[]>;
