import { debounce } from 'es-toolkit';
import { combineDisposers } from '../../common/base/combineDisposers.ts';
import { type FileStore, inBackground, saveBeforeClose, useFileStore } from '../state/index.ts';

const DEBOUNCE_MS = 500;

/** Saves the filters as they change, for the next start and the other windows. Returns its cleanup. */
export function persistFilters(): () => void {
  let known: string | undefined;
  const save = debounce(() => {
    const filters = serializeFilters();
    if (filters === known) return;
    known = filters;
    inBackground(window.vexaAPI.saveFilters(filters));
  }, DEBOUNCE_MS);
  return combineDisposers([
    useFileStore.subscribe((now, before) => {
      if (now.filters !== before.filters) save();
    }),
    // Don't echo filters that came from another window: it may have changed them again since.
    window.vexaAPI.onFiltersUpdated(() => {
      known = serializeFilters();
    }),
    saveBeforeClose(async () => save.flush()),
    save.cancel,
  ]);
}

const serializeFilters = () => JSON.stringify(stripEphemeralFilters(useFileStore.getState().filters));

/** The results of an AI search last only as long as the window. */
const stripEphemeralFilters = ({ aiClipPaths: _, ...filters }: FileStore['filters']) => filters;
