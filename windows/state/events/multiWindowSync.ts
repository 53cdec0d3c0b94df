import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { createDefaultFilters, readSavedFilters } from '../list/index.ts';
import { afterHydration } from '../startup/deferredEvents.ts';
import { useFileStore } from '../store/fileStore.ts';
import { withMark, withoutTags, withTags } from '../store/marks.ts';
import { mergeUiStatePatchFromBroadcast } from '../uiState/persistedUiState.ts';

/** Applies changes made in other windows or on a phone. Returns a function that unsubscribes. */
export function subscribeToOtherWindows(): () => void {
  const { vexaAPI } = window;
  const { getState, setState } = useFileStore;
  return combineDisposers([
    vexaAPI.onRatingUpdated(
      afterHydration(({ filePaths, rating }) =>
        setState(({ fileRatings }) => ({ fileRatings: withMark(fileRatings, filePaths, rating) })),
      ),
    ),
    vexaAPI.onColorLabelUpdated(
      afterHydration(({ filePaths, colorId }) =>
        setState(({ fileColorLabels }) => ({
          fileColorLabels: withMark(fileColorLabels, filePaths, colorId),
        })),
      ),
    ),
    vexaAPI.onCustomTagsUpdated(
      afterHydration(({ action, filePaths, tagIds }) =>
        setState(({ fileCustomTags }) => {
          if (action === 'clear') return { fileCustomTags: fileCustomTags.without(filePaths) };
          const change = action === 'add' ? withTags : withoutTags;
          return { fileCustomTags: change(fileCustomTags, filePaths, tagIds) };
        }),
      ),
    ),
    vexaAPI.onCustomTagSettingsUpdated(
      afterHydration((customTagSettings) => setState({ customTagSettings })),
    ),
    vexaAPI.onFileLutsUpdated(afterHydration(({ fileLuts }) => getState().replaceFileLuts(fileLuts))),
    vexaAPI.onUiStatePatch(afterHydration(mergeUiStatePatchFromBroadcast)),
    vexaAPI.onMediaStacksUpdated(
      afterHydration(({ mediaStacks, mediaAutoStackOverrides }) =>
        getState().restoreMediaStacks(mediaStacks, mediaAutoStackOverrides),
      ),
    ),
    vexaAPI.onEditVariantsUpdated(
      afterHydration(({ editVariants }) => getState().restoreEditVariants(editVariants)),
    ),
    vexaAPI.onFiltersUpdated(afterHydration(applyBroadcastFilters)),
  ]);
}

/** What an AI search has found stays with the window that searched. */
function applyBroadcastFilters(json: string): void {
  try {
    const saved = readSavedFilters(JSON.parse(json));
    useFileStore.setState(({ filters: { aiClipPaths } }) => ({
      filters: { ...createDefaultFilters(), ...saved, aiClipPaths },
    }));
  } catch (error) {
    console.warn("[filters] Another window's filters could not be read:", error);
  }
}
