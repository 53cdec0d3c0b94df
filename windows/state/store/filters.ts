import { createDefaultFilters, type FilterState } from '../list/index.ts';
import { mergeIfChanged } from './mergeIfChanged.ts';
import type { Slice } from './slice.ts';
import { toggleItem } from './toggleItem.ts';

type ListFilter = {
  [Key in keyof FilterState]: FilterState[Key] extends readonly (string | number)[] ? Key : never;
}[keyof FilterState];

export interface Filters {
  filters: FilterState;

  toggleFilter: <Key extends ListFilter>(key: Key, value: FilterState[Key][number]) => void;
  setColorLabelFilter: (colorIds: readonly number[]) => void;
  /** 0 stands for files without a label. */
  toggleColorLabelFilter: (colorId: number) => void;
  setFileNamePattern: (pattern: string) => void;
  setRatingFilter: (filter: FilterState['ratingFilter']) => void;
  setLutFilter: (lutApplied: boolean) => void;
  setDateRange: (from: string | null | undefined, to: string | null | undefined) => void;
  setAiClipPaths: (filePaths: readonly string[] | null) => void;
  setCritiqueFilter: (hasCritique: boolean | null) => void;
  clearFilters: () => void;
}

export const filters: Slice<Filters> = (set, get) => {
  const change = (changes: Partial<FilterState>) =>
    set((state) => ({ filters: mergeIfChanged(state.filters, changes) }));
  return {
    filters: createDefaultFilters(),

    toggleFilter: (key, value) => change({ [key]: toggleItem<string | number>(get().filters[key], value) }),
    setColorLabelFilter: (colorLabel) => change({ colorLabel }),
    toggleColorLabelFilter: (colorId) =>
      change({ colorLabel: toggleItem(get().filters.colorLabel, colorId) }),
    setFileNamePattern: (fileNamePattern) => change({ fileNamePattern }),
    setRatingFilter: (ratingFilter) => change({ ratingFilter }),
    setLutFilter: (lutApplied) => change({ lutApplied }),
    setDateRange: (from, to) => change({ dateFrom: from || null, dateTo: to || null }),
    setAiClipPaths: (aiClipPaths) => change({ aiClipPaths }),
    setCritiqueFilter: (hasCritique) => change({ hasCritique }),
    clearFilters: () => change(createDefaultFilters()),
  };
};
