import { inBackground, saveBeforeClose, useFileStore } from '../state/index.ts';
import { whenQuiet } from './whenQuiet.ts';

const QUIET_MS = 500;

/** Saves the filters as they change, for the next start and the other windows. Returns what ends it. */
export function keepFilters(): () => void {
  let known: string | undefined;
  const save = whenQuiet(QUIET_MS, () => {
    const filters = savedFilters();
    if (filters === known) return;
    known = filters;
    inBackground(window.vexaAPI.saveFilters(filters));
  });
  const endings = [
    useFileStore.subscribe((now, before) => {
      if (now.filters !== before.filters) save.ask();
    }),
    // What another window has saved must not go back to it: by then it may have other filters.
    window.vexaAPI.onFiltersUpdated(() => {
      known = savedFilters();
    }),
    saveBeforeClose(async () => save.finish()),
    save.cancel,
  ];
  return () => {
    for (const end of endings) end();
  };
}

/** Without what an AI search has found, which is gone with the window. */
function savedFilters(): string {
  const { aiClipPaths: _, ...filters } = useFileStore.getState().filters;
  return JSON.stringify(filters);
}
