/** Ties the healing brush to the editor's session. */
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { messageOf } from '../../../common/base/errors.ts';
import { basePixelsOf, startLiveRepair } from '../../brush/index.ts';
import { editorPreferences, getSourceSize, type StillPicture } from '../../edit/index.ts';
import { setUnstoredPaint } from '../session/commit.ts';
import { useEditor, watchEditor } from '../session/editorStore.ts';
import { openSections } from '../session/sections.ts';
import { isDevelopedAsHlg, isLoaded } from '../session/selectors.ts';
import { showEditorAlert } from '../session/showEditorAlert.ts';
import { setLiveRepairs } from '../surface/liveSurface.ts';
import { exitBrush } from './brushActions.ts';
import { currentBrushRepair, IDLE_BRUSH, maskOf, referenceOf, useBrush } from './brushStore.ts';
import { discardGesture, endGesture, storeStroke } from './gestures.ts';
import { loadMasks } from './loadMasks.ts';

const SIZE_FLASH_MS = 1500;

/** For as long as the editor is open. Returns what stops it. */
export function startBrush(): () => void {
  return combineDisposers([
    () => useBrush.setState(IDLE_BRUSH),
    setUnstoredPaint({
      isUnderWay: () => useBrush.getState().gesture !== null,
      flush: storeStroke,
      discard: discardGesture,
    }),
    watchEditor(
      ({ still }) => [still],
      () => useBrush.setState({ gesture: null, hover: null }),
    ),
    watchEditor(
      (state) => [state.picture, isDevelopedAsHlg(state)],
      (state) => {
        // A stroke belongs to the picture on which it began, so it ends. Its mask is stretched to the new picture.
        endGesture();
        return state.picture && !isDevelopedAsHlg(state) && repairLive(state.picture);
      },
    ),
    exitWhenLeft(),
    warmUpWhenOpened(),
    rememberRadius(),
  ]);
}

function repairLive({ source, fullSize, cameraCrop }: StillPicture): () => void {
  let hasFailed = false;
  const repair = startLiveRepair(basePixelsOf(source), {
    inpaint: (request) => window.vexaAPI.brushRepairInpaint(request),
    onRepaired: (patches) => {
      hasFailed = false;
      setLiveRepairs(patches);
    },
    onFailed: (error) => {
      console.error('[brush-repair] inpaint failed:', error);
      if (!hasFailed) void showEditorAlert((t) => t('edit.brush.failed', { error: messageOf(error) }));
      hasFailed = true;
    },
  });
  let timer: ReturnType<typeof setTimeout> | undefined;

  // Waits for the end of the event: the paint shows first, and one run repairs all changes of the event.
  function repairSoon() {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (useBrush.getState().gesture?.kind === 'stroke') return;
      repair.setRegions(
        currentBrushRepair().regions.flatMap((region) => {
          const mask = maskOf(region)?.mask;
          return mask?.size ? { mask, referenceRect: referenceOf(region) } : [];
        }),
      );
    });
  }

  return combineDisposers([
    repair.abandon,
    () => clearTimeout(timer),
    // Every change of the regions sets the masks anew, so it is enough to follow the masks.
    useBrush.subscribe((now, before) => {
      if (now.masks !== before.masks || (before.gesture && !now.gesture)) repairSoon();
    }),
    loadMasks({ ...getSourceSize(source), fullSize, cameraCrop }),
  ]);
}

/** Follows both the editor and the brush's section. */
function watchWithSection(listener: (isSectionOpen: boolean) => void): () => void {
  const check = () => listener(openSections.getState().brushRepair);
  check();
  return combineDisposers([useEditor.subscribe(check), openSections.subscribe(check)]);
}

function exitWhenLeft(): () => void {
  let isExiting = false;
  return watchWithSection((isSectionOpen) => {
    const state = useEditor.getState();
    const isInUse = isSectionOpen && state.focusedSlider === 'brushRadius' && !isDevelopedAsHlg(state);
    if (!state.brushArmed || isInUse || isExiting) return;
    isExiting = true;
    try {
      exitBrush();
    } finally {
      isExiting = false;
    }
  });
}

/** The inpainting takes a third of a second to start, which the first stroke should not wait for. */
function warmUpWhenOpened(): () => void {
  let wasOffered = false;
  return watchWithSection((isSectionOpen) => {
    const isOffered = isSectionOpen && !isDevelopedAsHlg(useEditor.getState());
    if (isOffered && !wasOffered)
      window.vexaAPI
        .brushRepairWarmup()
        .catch((error) => console.warn('[brush-repair] warm-up failed:', error));
    wasOffered = isOffered;
  });
}

function rememberRadius(): () => void {
  let remembered = editorPreferences.brushRadius.read();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = watchEditor(
    (state) => [isLoaded(state) && state.edit.brushRepair.brushRadiusPx],
    (state) => {
      const radius = state.edit.brushRepair.brushRadiusPx;
      if (!isLoaded(state) || radius === remembered) return;
      remembered = radius;
      editorPreferences.brushRadius.write(radius);
      useBrush.setState({ isSizeFlashing: openSections.getState().brushRepair });
      clearTimeout(timer);
      timer = setTimeout(() => useBrush.setState({ isSizeFlashing: false }), SIZE_FLASH_MS);
    },
  );
  return combineDisposers([stop, () => clearTimeout(timer)]);
}
