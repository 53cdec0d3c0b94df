import { messageOf } from '../../../common/base/errors.ts';
import { readSavedFilters } from '../list/index.ts';
import { useFileStore } from '../store/fileStore.ts';
import { applyPersistedUiState } from '../uiState/persistedUiState.ts';
import { deferEvents, replayDeferredEvents } from './deferredEvents.ts';
import { createLibraryBuilder } from './libraryBuilder.ts';

declare global {
  /** Logs how long after the start of the load something has happened. */
  var __kivoPerfLog: ((label: string) => void) | undefined;
}

/**
 * Thrown when the library can't be loaded. A window that went on with its empty store would save that over the user's
 * library.
 */
export class LibraryNotLoaded extends Error {}

/** Fills the store with the library. Throws `LibraryNotLoaded` when that can't be done. */
export async function hydrateStore(): Promise<void> {
  const start = performance.now();
  globalThis.__kivoPerfLog = (label) =>
    console.log(`[perf] ${label}: ${Math.round(performance.now() - start)}ms`);
  __kivoPerfLog?.('hydration-start');
  deferEvents();

  try {
    const library = createLibraryBuilder();
    const manifest = await window.vexaAPI.loadPersistedManifest(library.addPart);
    if (manifest.folders.length > 0) useFileStore.getState().restorePersistedState(library.finish(manifest));
    useFileStore.getState().restoreRecords(manifest);
    await restoreFilters();
    applyPersistedUiState(manifest.uiState);
  } catch (error) {
    console.error('[hydration] loadPersistedManifest failed', error);
    throw new LibraryNotLoaded(messageOf(error));
  }
  replayDeferredEvents();

  const { refreshEditedFilePaths, refreshCritiquedFilePaths, refreshGpxFilePaths } = useFileStore.getState();
  void refreshEditedFilePaths();
  void refreshCritiquedFilePaths();
  void refreshGpxFilePaths();
  __kivoPerfLog?.('hydration-done');
}

async function restoreFilters(): Promise<void> {
  try {
    const saved = await window.vexaAPI.loadFilters();
    if (saved)
      useFileStore.setState(({ filters }) => ({
        filters: { ...filters, ...readSavedFilters(JSON.parse(saved)) },
      }));
  } catch (error) {
    console.warn('[hydration] The saved filters could not be read:', error);
  }
}
