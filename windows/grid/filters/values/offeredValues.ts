import {
  type FileListInputs,
  getFilteredFiles,
  getUniqueValues,
  NODATA_SENTINEL,
  type ValueCount,
} from '../../../state/index.ts';
import type { ValueFilter } from './valueFilters.ts';

/**
 * What a filter offers, and how many files each value would show: of those that pass all other filters. A chosen value
 * that none of them has comes first, so that it can be taken back.
 */
export function offeredValues({ field, read }: ValueFilter, state: FileListInputs): ValueCount[] {
  const filesWith = (values: readonly string[]) =>
    getFilteredFiles({ ...state, filters: { ...state.filters, [field]: values } });

  const countOf = new Map<string | null | undefined, number>();
  for (const file of filesWith([])) {
    const value = read(file, state.fileMetadataMap.get(file.filePath));
    countOf.set(value, (countOf.get(value) ?? 0) + 1);
  }
  const offered = getUniqueValues(state)[field] ?? [];
  const missing = state.filters[field].filter((value) => !offered.includes(value));
  return [...missing, ...offered].map((value) => ({
    value,
    count: value === NODATA_SENTINEL ? filesWith([value]).length : (countOf.get(value) ?? 0),
  }));
}
