/*
 * Builds the rows of sliders and turns drags, keys and double taps on them into values. Input
 * handlers don't redraw anything themselves: they hand a value to applySliderValue, which writes
 * it to the shared edit state, and watchers bring the input, its lit track and the printed number
 * in line with that. While a finger drags, the slider is marked as held in the same state, and the
 * mark outlasts the drag for a moment. Other ways of moving a slider can use the same hold and
 * release.
 */
import { clampToSlider, SLIDER_DEF_MAP } from '../../common/edit/editParams.ts';
import { bound, box, element, span } from '../page/elements.ts';
import { update, watch } from '../page/state.ts';
import { createDoubleTap } from '../page/taps.ts';
import { cropCommandGuard } from './cropping.ts';
import { edit, isCropping } from './editState.ts';
import { setFocusedSliderKey } from './focus.ts';
import { applySliderValue, resetSlider } from './sliders.ts';
import {
  createFineDrag,
  formatSliderValue,
  type PhoneSliderKey,
  SLIDER_LABELS,
  timedPointOf,
} from './sliderTable.ts';

/** A finger that lands within this distance of the thumb takes hold of it. */
const THUMB_REACH = 30;
/** Echoes of the last moves arrive after the finger has left. */
const HELD_AFTER_RELEASE_MS = 420;

/**
 * One timer serves all sliders, so taking hold of one also cancels the pending release of another,
 * which would otherwise clear the new hold.
 */
let releaseTimer: ReturnType<typeof setTimeout> | undefined;

export function holdSlider(heldKey: typeof edit.heldKey): void {
  clearTimeout(releaseTimer);
  update(edit, { heldKey });
}

export function letGoOfSlider(heldMs = HELD_AFTER_RELEASE_MS): void {
  clearTimeout(releaseTimer);
  releaseTimer = setTimeout(holdSlider, heldMs, null);
}

/** A range input whose track is lit from its neutral value to its own. */
export function createRange(
  name: string,
  range: { min: number; max: number; step: number },
  currentValue: () => number,
) {
  const { min, max, step } = range;
  const input = element('input', {
    type: 'range',
    ariaLabel: name,
    min: `${min}`,
    max: `${max}`,
    step: `${step}`,
  });
  const shareOf = (value: number) => String((value - min) / (max - min));
  watch(currentValue, (value) => {
    input.value = String(value);
    // The lit part runs between zero and the value, as shares of the track. In a range from -100
    // to 100, 30 gives 0.5 to 0.65, and -40 gives 0.3 to 0.5.
    input.style.setProperty('--from', shareOf(Math.max(min, Math.min(0, value))));
    input.style.setProperty('--to', shareOf(Math.max(0, value)));
  });
  return input;
}

export function createSliderRow(key: PhoneSliderKey): HTMLElement {
  const input = createRange(SLIDER_LABELS[key], SLIDER_DEF_MAP[key], () => edit.params[key]);
  // Only keys and assistive tools reach the input itself, so the browser has no late events to send after a drag.
  input.oninput = () => applySliderValue(key, input.valueAsNumber, 'live');
  input.onchange = () => applySliderValue(key, input.valueAsNumber, 'release');
  const track = box('slider-track', input);
  listenForDrags(key, track);

  const value = bound(element('output', {}), () => ({
    textContent: formatSliderValue(key, edit.params[key]),
  }));
  const row = box('slider-row', span('ellipsis', SLIDER_LABELS[key]), track, value);
  const doubleTap = createDoubleTap(320, Infinity, () => resetSlider(key));
  row.onpointerdown = () => setFocusedSliderKey(key, { showsHud: false });
  row.onpointerup = (event) => {
    // The track captures its pointer, so the end of a drag has the track as its target and two
    // quick drags don't count as a double tap. The mouse has its own dblclick event.
    if (event.pointerType !== 'mouse' && event.target !== track) doubleTap.tap(event);
  };
  row.ondblclick = doubleTap.doubleClick;
  watch(
    () => edit.focusedKey === key,
    (isFocused) => {
      row.classList.toggle('is-focused', isFocused);
      // A held row stays where it is, or it would scroll away under the finger. On a press, the
      // track's handler marks the hold before the event bubbles up to the row and sets the focus.
      if (isFocused && edit.heldKey !== key) row.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
    },
  );
  return row;
}

function listenForDrags(key: PhoneSliderKey, track: HTMLElement): void {
  // Set only while a drag is under way, so moves without a press and a second end event are
  // ignored.
  let valueAt: ((event: PointerEvent) => number) | undefined;

  track.onpointerdown = (event) => {
    if (!event.isPrimary || event.button !== 0) return;
    track.setPointerCapture(event.pointerId);
    holdSlider(key);
    if (isCropping()) cropCommandGuard.extend(900);
    valueAt = beginDrag(key, track, event);
  };
  track.onpointermove = (event) => {
    if (valueAt && event.isPrimary) applySliderValue(key, valueAt(event), 'live');
  };
  const end = (event: PointerEvent) => {
    if (!valueAt || !event.isPrimary) return;
    valueAt = undefined;
    letGoOfSlider();
    if (event.type === 'pointerup') applySliderValue(key, edit.params[key], 'release');
  };
  track.onpointerup = end;
  track.onpointercancel = end;
}

/** A mouse drags the thumb itself; a finger adjusts finely. */
function beginDrag(
  key: PhoneSliderKey,
  track: HTMLElement,
  down: PointerEvent,
): (event: PointerEvent) => number {
  const { min, max } = SLIDER_DEF_MAP[key];
  const { left, width } = track.getBoundingClientRect();
  const valueUnder = ({ clientX }: PointerEvent) => min + ((clientX - left) / width) * (max - min);
  const thumbX = left + (width * (clampToSlider(key, edit.params[key]) - min)) / (max - min);
  const isMouse = down.pointerType === 'mouse';
  // With a track from 20 to 220, a range from -100 to 100 and the value 50, the thumb is at 170. A
  // finger at 190 takes hold of it without a change; one at 210 is too far away and first moves
  // the value to 90.
  if (isMouse || Math.abs(down.clientX - thumbX) > THUMB_REACH)
    applySliderValue(key, valueUnder(down), 'live');
  if (isMouse) return valueUnder;
  // Reads the value only now, because the line above may have moved it.
  const fineDrag = createFineDrag(key, edit.params[key], width, timedPointOf(down));
  return (event) => fineDrag(timedPointOf(event));
}
