import { mergeUiStatePatchFromBroadcast } from '../interfaceState/persistedUiState.ts';
import { createDefaultFilters, readSavedFilters } from '../list/index.ts';
import { PathMap } from '../pathMap.ts';
import { onceLoaded } from '../startup/heldEvents.ts';
import { useFileStore } from '../store/fileStore.ts';
import { marked, withoutTags, withTags } from '../store/marks.ts';

/** Takes over what other windows, or a phone, change. Returns what ends it. */
export function followOtherWindows(): () => void {
  const { vexaAPI } = window;
  const { getState, setState } = useFileStore;
  const endings = [
    vexaAPI.onRatingUpdated(
      onceLoaded(({ filePaths, rating }) =>
        setState(({ fileRatings }) => ({ fileRatings: marked(fileRatings, filePaths, rating) })),
      ),
    ),
    vexaAPI.onColorLabelUpdated(
      onceLoaded(({ filePaths, colorId }) =>
        setState(({ fileColorLabels }) => ({ fileColorLabels: marked(fileColorLabels, filePaths, colorId) })),
      ),
    ),
    vexaAPI.onCustomTagsUpdated(
      onceLoaded(({ action, filePaths, tagIds }) =>
        setState(({ fileCustomTags }) => {
          if (action === 'clear') return { fileCustomTags: fileCustomTags.without(filePaths) };
          const change = action === 'add' ? withTags : withoutTags;
          return { fileCustomTags: change(fileCustomTags, filePaths, tagIds) };
        }),
      ),
    ),
    vexaAPI.onCustomTagSettingsUpdated(onceLoaded((customTagSettings) => setState({ customTagSettings }))),
    vexaAPI.onFileLutsUpdated(
      onceLoaded(({ fileLuts }) => setState({ fileLuts: PathMap.of(Object.entries(fileLuts)) })),
    ),
    vexaAPI.onUiStatePatch(onceLoaded(mergeUiStatePatchFromBroadcast)),
    vexaAPI.onMediaStacksUpdated(
      onceLoaded(({ mediaStacks, mediaAutoStackOverrides }) =>
        getState().restoreMediaStacks(mediaStacks, mediaAutoStackOverrides),
      ),
    ),
    vexaAPI.onEditVariantsUpdated(
      onceLoaded(({ editVariants }) => getState().restoreEditVariants(editVariants)),
    ),
    vexaAPI.onFiltersUpdated(onceLoaded(takeOverFilters)),
  ];
  return () => {
    for (const end of endings) end();
  };
}

/** What an AI search has found stays with the window that searched. */
function takeOverFilters(json: string): void {
  try {
    const saved = readSavedFilters(JSON.parse(json));
    useFileStore.setState(({ filters: { aiClipPaths } }) => ({
      filters: { ...createDefaultFilters(), ...saved, aiClipPaths },
    }));
  } catch (error) {
    console.warn("[filters] Another window's filters could not be read:", error);
  }
}
