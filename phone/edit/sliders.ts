/** The one way in which a slider's value changes, whatever moves it. */
import { round } from 'es-toolkit';
import { clampToSlider, DEFAULT_PARAMS, snapValue } from '../../common/edit/editParams.ts';
import { type Modifiers, wheelDelta } from '../../common/edit/wheelDelta.ts';
import { update } from '../page/state.ts';
import { canCrop, changeCrop, cropCommandGuard, fittedToControls } from './cropping.ts';
import { edit } from './editState.ts';
import { adjustableKey, refreshPreviewHudValue } from './focus.ts';
import {
  noteSliderChange,
  scheduleRelease,
  scheduleThrottledParams,
  sendLiveParams,
  sendReleasedParams,
} from './liveEdit.ts';
import { CROP_SLIDERS, type PhoneSliderKey } from './sliderTable.ts';

export function setSliderValue(key: PhoneSliderKey, value: number): void {
  // Rounding removes floating-point remainders, such as those of 0.1 + 0.2. The state must be
  // updated before noteSliderChange, which reads the new value from it.
  update(edit, { params: { ...edit.params, [key]: round(snapValue(key, value), 6) } });
  noteSliderChange(key);
  refreshPreviewHudValue(key);
}

export function applySliderValue(
  key: PhoneSliderKey,
  value: number,
  phase: 'live' | 'release' | 'reset-param',
): void {
  const isCrop = CROP_SLIDERS.includes(key);
  if (isCrop && !canCrop()) return;
  // A mere touch of the slider leaves a freely drawn rectangle alone.
  const resizesCrop =
    key === 'cropSize' && (phase === 'reset-param' || snapValue(key, value) !== edit.params[key]);
  // Has to follow the comparison above, which would otherwise find the new value already stored.
  setSliderValue(key, value);
  if (isCrop) {
    cropCommandGuard.extend(phase === 'live' ? 800 : 700);
    changeCrop(resizesCrop ? fittedToControls(edit.crop) : edit.crop);
  }

  const reason = isCrop ? `crop-${phase}` : phase;
  // Live moves are throttled, and each cancels a release still waiting. A released crop slider is
  // sent at once; for the others a short delay lets quick releases merge into one message. A reset
  // doesn't wait.
  if (phase === 'live') scheduleThrottledParams(reason);
  else if (isCrop) sendLiveParams(reason);
  else if (phase === 'release') scheduleRelease();
  else sendReleasedParams(reason);
}

/**
 * The phase matters for the crop size: it refits the rectangle even if the slider is already at
 * its default.
 */
export const resetSlider = (key: PhoneSliderKey) => applySliderValue(key, DEFAULT_PARAMS[key], 'reset-param');

/** A step from a value that is not known yet would be a jump. */
export function nudgeFocusedSliderValue(steps: number, modifiers: Modifiers): void {
  const key = adjustableKey();
  if (!key || !edit.isKnown) return;
  // Each step counts as a release and restarts that delay, so for sliders outside the crop a quick
  // series of steps ends in a single message with the last value.
  applySliderValue(key, clampToSlider(key, edit.params[key]) + steps * wheelDelta(key, modifiers), 'release');
}
