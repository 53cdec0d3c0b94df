/*
 * Describes the filters by value as data: each entry pairs a field of the filter state with the
 * key of its label.
 */
import type { LabelKey } from '../../../i18n/index.ts';
import type { FilterFacetValues } from '../../../state/index.ts';

/** A filter that offers the values of the library's files. */
export interface ValueFilter {
  field: keyof FilterFacetValues;
  label: LabelKey;
}

/**
 * The buttons stand in this order, with `field` as their React key, so no field may occur twice.
 */
export const VALUE_FILTERS: readonly ValueFilter[] = [
  { field: 'codec', label: 'filters.codec' },
  { field: 'colorCategory', label: 'filters.color' },
  { field: 'cameraModel', label: 'filters.camera' },
  { field: 'lens', label: 'filters.lens' },
  { field: 'profile', label: 'filters.profile' },
  { field: 'resolution', label: 'filters.resolution' },
  { field: 'fps', label: 'filters.fps' },
];
