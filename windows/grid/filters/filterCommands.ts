import type { Command } from '../../commands/index.ts';
import type { LabelKey } from '../../i18n/index.ts';
import { openImport, openOrganizeRun } from '../../import/index.ts';
import { useFileStore } from '../../state/index.ts';
import { MARK_FILTERS } from './markFilters.ts';

export type FilterCommand = Command & { readonly label: LabelKey };

export const toggleAfPoints: FilterCommand = {
  id: 'afPoints',
  label: 'filters.afPoints',
  run: ({ store }) => store.toggleAfPoints(),
};

export const toggleIndexNumbers: FilterCommand = {
  id: 'indexNumbers',
  label: 'filters.indexNumbers',
  run: ({ store }) => useFileStore.setState({ showIndexNumbers: !store.showIndexNumbers }),
};

export const clearFilters: FilterCommand = {
  id: 'clearFilters',
  label: 'filters.clearAll',
  run: ({ store }) => store.clearFilters(),
};

export const importCard: FilterCommand = { id: 'import', label: 'filters.import', run: openImport };

export const runOrganize: FilterCommand = {
  id: 'organize',
  label: 'filters.runOrganize',
  run: openOrganizeRun,
};

/** What the buttons of the bar do, for keys, menus and a controller. */
export const filterCommands: readonly Command[] = [
  ...MARK_FILTERS,
  toggleAfPoints,
  toggleIndexNumbers,
  clearFilters,
  importCard,
  runOrganize,
];
