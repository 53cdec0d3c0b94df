import { isBuilt } from '../../../bridge/contract/index.ts';
import { normalizeCustomTagSettings } from '../../../common/customTags.ts';
import { readManifestFiles } from '../../../common/manifestFiles.ts';
import type { PersistedManifest } from '../../../common/packedManifest.ts';
import { reportFailure } from '../background.ts';
import { applyPersistedUiState } from '../interfaceState/persistedUiState.ts';
import { readSavedFilters } from '../list/index.ts';
import { PathMap } from '../pathMap.ts';
import { useFileStore } from '../store/fileStore.ts';
import { holdEvents, releaseEvents } from './heldEvents.ts';

declare global {
  /** Logs how long after the start of the load something has happened. */
  var __kivoPerfLog: ((label: string) => void) | undefined;
}

/** Fills the store with the library. It always ends: without a library, the window has its interface at least. */
export async function hydrateStore(): Promise<void> {
  const start = performance.now();
  globalThis.__kivoPerfLog = (label) =>
    console.log(`[perf] ${label}: ${Math.round(performance.now() - start)}ms`);
  __kivoPerfLog?.('hydration-start');
  holdEvents();

  try {
    const manifest = await window.vexaAPI.loadPersistedManifest();
    // Lets the page draw and answer before the long work.
    await new Promise((resolve) => setTimeout(resolve));
    restoreLibrary(manifest);
    await restoreFilters();
    applyPersistedUiState(manifest.head.uiState);
  } catch (error) {
    console.error('[hydration] loadPersistedManifest failed', error);
    reportFailure(error);
    await restoreInterface();
  }
  releaseEvents();

  const { refreshEditedFilePaths, refreshCritiquedFilePaths, refreshGpxFilePaths } = useFileStore.getState();
  void refreshEditedFilePaths();
  if (isBuilt('photoReviewListPaths')) void refreshCritiquedFilePaths();
  void refreshGpxFilePaths();
  __kivoPerfLog?.('hydration-done');
}

function restoreLibrary(manifest: PersistedManifest): void {
  const { head } = manifest;
  const store = useFileStore.getState();
  if (head.folders.length > 0) {
    const { files, metadata, thumbPaths } = readManifestFiles(manifest);
    const filePaths = files.map(({ filePath }) => filePath);
    store.restorePersistedState({
      folders: head.folders,
      files,
      fileMetadata: PathMap.along(filePaths, metadata),
      thumbPaths: PathMap.along(filePaths, thumbPaths),
      scrubReady: new Set(Object.keys(head.scrubReadyMap)),
      ratings: PathMap.of(Object.entries(head.ratings)),
    });
  }
  useFileStore.setState({
    fileColorLabels: PathMap.of(Object.entries(head.colorLabels)),
    fileCustomTags: PathMap.of(Object.entries(head.customTags)),
    customTagSettings: normalizeCustomTagSettings(head.customTagSettings),
    globalLut: head.globalLut,
    fileLuts: PathMap.of(Object.entries(head.fileLuts)),
  });
  store.restoreMediaStacks(head.mediaStacks, head.mediaAutoStackOverrides);
  store.restoreEditVariants(head.editVariants);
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

async function restoreInterface(): Promise<void> {
  try {
    applyPersistedUiState(await window.vexaAPI.loadUiState());
  } catch (error) {
    reportFailure(error);
  }
}
