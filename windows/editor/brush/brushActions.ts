/** What buttons, keys and controllers do with the healing brush. */
import { clampBrushRadiusPx, DEFAULT_BRUSH_RADIUS_PX } from '../../../common/edit/brushRepairState.ts';
import { useEditor } from '../session/editorStore.ts';
import { openSections, revealSection, setSectionOpen } from '../session/sections.ts';
import { canUseBrush, commitBrushRepair, currentBrushRepair } from './brushStore.ts';
import { discardGesture, endGesture } from './gestures.ts';
import { withActiveDraft, withDraftsCommitted, withoutRegion } from './regions.ts';

export { canUseBrush, isBrushTakingInput } from './brushStore.ts';

/**
 * Sets both fields in one update, so that no subscriber sees an armed brush without the focus on
 * its slider.
 */
function takeInput(): void {
  if (canUseBrush(useEditor.getState()))
    useEditor.setState({ brushArmed: true, focusedSlider: 'brushRadius' });
}

/**
 * Checks before revealing the section, so that a picture the brush can't work on doesn't open it
 * either.
 */
function armBrush(): void {
  if (!canUseBrush(useEditor.getState())) return;
  revealSection('brushRepair');
  takeInput();
}

/** Puts the brush away. Drafts with paint are committed. */
export function exitBrush(): void {
  // Must come first: the drafts are committed from the stored regions, and a stroke under the
  // pointer is not among them until the gesture ends.
  endGesture();
  const { focusedSlider } = useEditor.getState();
  // Gives up only the brush's own focus. If another slider has taken it, that one keeps it.
  useEditor.setState({
    brushArmed: false,
    focusedSlider: focusedSlider === 'brushRadius' ? null : focusedSlider,
  });
  const state = currentBrushRepair();
  if (state.activeRegionId !== null || state.regions.some(({ committed }) => !committed))
    commitBrushRepair(withDraftsCommitted(state));
}

/** Answers whether it is armed now. */
export function toggleBrush(): boolean {
  if (useEditor.getState().brushArmed) exitBrush();
  else armBrush();
  // Read again instead of inferred, because arming can be refused, and the answer is then false.
  return useEditor.getState().brushArmed;
}

export function toggleBrushSection(): void {
  const isOpening = !openSections.getState().brushRepair;
  setSectionOpen('brushRepair', isOpening);
  if (isOpening) takeInput();
}

/**
 * The radius is clamped before it is compared, so a step beyond either end commits nothing.
 */
export function setBrushRadius(radius: number): void {
  const state = currentBrushRepair();
  const brushRadiusPx = clampBrushRadiusPx(radius);
  if (canUseBrush(useEditor.getState()) && brushRadiusPx !== state.brushRadiusPx)
    commitBrushRepair({ ...state, brushRadiusPx });
}

export const changeBrushRadius = (delta: number) =>
  setBrushRadius(currentBrushRepair().brushRadiusPx + delta);

export const resetBrushRadius = () => setBrushRadius(DEFAULT_BRUSH_RADIUS_PX);

export function addBrushRegion(): void {
  if (!canUseBrush(useEditor.getState())) return;
  // Adding twice in a row still leaves a single empty draft.
  commitBrushRepair(withActiveDraft(currentBrushRepair()));
  takeInput();
}

export function deleteBrushRegion(id = currentBrushRepair().activeRegionId): void {
  if (id === null) return;
  // Dropped before the region goes, so that a later release finds no stroke to store. This may
  // already remove a region without stored paint, so the state is read again below.
  discardGesture();
  commitBrushRepair(withoutRegion(currentBrushRepair(), id));
}

/**
 * Moves only the selection: the brush is not armed, and a committed region stays committed.
 */
export function selectBrushRegion(activeRegionId: string): void {
  commitBrushRepair({ ...currentBrushRepair(), activeRegionId });
}

/** Removes all regions, and keeps the brush's size. */
export function resetBrush(): void {
  discardGesture();
  commitBrushRepair({ ...currentBrushRepair(), regions: [], activeRegionId: null });
  useEditor.setState({ brushArmed: false });
}
