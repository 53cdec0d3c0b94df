import { combineDisposers } from '../../common/base/combineDisposers.ts';
import { isHlgHeifAllowedSliderKey } from '../../common/export/hlgHeif.ts';
import { reanalyseAutoTone } from './auto/autoTone.ts';
import { startBrush } from './brush/liveBrush.ts';
import { followDecodes } from './decoding/followDecodes.ts';
import { followLens } from './decoding/followLens.ts';
import { followPreview } from './decoding/followPreview.ts';
import { prefetchUpcomingStill } from './decoding/prefetch.ts';
import { hidePlaceholderWhenDue } from './results/placeholder.ts';
import { adopt, recordRestingChanges, withinLimits } from './session/commit.ts';
import { useEditor, watchEditor } from './session/editorStore.ts';
import { followLibrary } from './session/followLibrary.ts';
import { followNavigation } from './session/navigation.ts';
import { closeStill } from './session/opening.ts';
import { keepPreferences } from './session/preferences.ts';
import { listenForSavePoints } from './session/saving.ts';
import { isLoaded, isNikonHlgSdkEditMode, isNikonHlgSource } from './session/selectors.ts';

/** Starts all that works on whichever still is open. The function that it returns saves that still, and ends it all. */
export function startEditor(): () => void {
  useEditor.setState({ focusedSlider: null });
  return combineDisposers([
    keepPreferences(),
    followLibrary(),
    // Before the decodes, so that none is asked for with a look that the file can't take.
    keepHlgLimits(),
    followPreview(),
    followDecodes(),
    followLens(),
    prefetchUpcomingStill(),
    startBrush(),
    reanalyseAutoTone(),
    hidePlaceholderWhenDue(),
    recordRestingChanges(),
    followNavigation(),
    listenForSavePoints(),
    closeStill,
  ]);
}

/** Applies the limits of HLG files once a file turns out to be HLG, which its metadata or its decode may tell late. */
function keepHlgLimits(): () => void {
  return combineDisposers([
    watchEditor(
      (state) => [state.still, isLoaded(state), isNikonHlgSource(state), isNikonHlgSdkEditMode(state)],
      (state) => isLoaded(state) && isNikonHlgSource(state) && adopt((edit) => withinLimits(edit, state)),
    ),
    watchEditor(
      (state) => [isNikonHlgSdkEditMode(state), state.focusedSlider],
      (state) => {
        const { focusedSlider } = state;
        if (focusedSlider && isNikonHlgSdkEditMode(state) && !isHlgHeifAllowedSliderKey(focusedSlider))
          useEditor.setState({ focusedSlider: null });
      },
    ),
  ]);
}
