/** The keys and the wheel of the edit screen. */
import { keyNames } from '../../common/base/keyNames.ts';
import { wheelDirectionFromAmount } from '../../common/edit/editParams.ts';
import { library } from '../library/libraryState.ts';
import { isFormControl } from '../page/elements.ts';
import { isEditMode } from '../page/screen.ts';
import { edit, isCropping } from './editState.ts';
import { cycleFocusedSlider, setFocusedSliderKey } from './focus.ts';
import { enterOriginalPreview } from './original.ts';
import { nudgeFocusedSliderValue, resetSlider } from './sliders.ts';
import type { PhoneSliderKey } from './sliderTable.ts';
import { chooseTab } from './tabs.ts';
import { applyAutoTone } from './toneControls.ts';

const DOUBLE_SPACE_MS = 400;
const WHEEL_PER_STEP = 60;

let lastSpaceAt = -Infinity;

/**
 * Actions that look at `repeat` run once per press, however long the key is held. The others step
 * on with the keyboard's own repetition.
 */
const ACTIONS: Record<string, (event: KeyboardEvent) => void> = {
  F: ({ repeat }) => repeat || enterOriginalPreview('tone'),
  G: ({ repeat }) => repeat || enterOriginalPreview('full'),
  B: ({ repeat }) => repeat || applyAutoTone(),
  C: ({ repeat }) => repeat || toggleCrop('cropSize'),
  X: ({ repeat }) => repeat || toggleCrop('rotation'),
  Space: ({ repeat, timeStamp }) => repeat || pressSpace(timeStamp),
  A: () => cycleFocusedSlider(-1),
  ArrowUp: () => cycleFocusedSlider(-1),
  Z: () => cycleFocusedSlider(1),
  ArrowDown: () => cycleFocusedSlider(1),
  S: (event) => nudgeFocusedSliderValue(-1, event),
  D: (event) => nudgeFocusedSliderValue(1, event),
};

/**
 * Answers undefined for a key without an action, and runs nothing itself. If several names of the
 * key have one, the first wins.
 */
export function editActionForKey(event: KeyboardEvent): (() => void) | undefined {
  const action = keyNames(event).flatMap((name) => ACTIONS[name] ?? [])[0];
  return action && (() => action(event));
}

export const isOriginalKey = (event: KeyboardEvent) => keyNames(event).some((name) => /^[FG]$/.test(name));

function toggleCrop(focusedKey: PhoneSliderKey): void {
  chooseTab('crop');
  // `chooseTab` has to come first, because the focus moves only if the page is cropping after it.
  if (isCropping()) setFocusedSliderKey(focusedKey);
}

function pressSpace(time: number): void {
  const isSecond = time - lastSpaceAt < DOUBLE_SPACE_MS;
  // A completed pair is forgotten. Of presses at 0, 300 and 600 ms, the second resets the slider
  // and the third starts a new pair.
  lastSpaceAt = isSecond ? -Infinity : time;
  if (isSecond && edit.focusedKey) resetSlider(edit.focusedKey);
}

export function listenForEditWheel(): void {
  // Carries what is left below a whole step over to the next event.
  let turned = 0;
  const follow = (event: WheelEvent) => {
    const { target } = event;
    const isOverControl =
      isFormControl(target) || (target instanceof Element && target.matches('.slider-track'));
    if (!isEditMode() || !edit.focusedKey || isOverControl) return;
    event.preventDefault();
    turned += event.deltaY;
    // Two events of 100 give 1 step with 40 left, then 140 makes 2 steps with 20 left.
    const steps = Math.trunc(turned / WHEEL_PER_STEP);
    turned %= WHEEL_PER_STEP;
    const direction = wheelDirectionFromAmount(steps, library.remoteSettings.invertEditWheelDirection);
    if (steps !== 0) nudgeFocusedSliderValue(direction * Math.abs(steps), event);
  };
  // `preventDefault` has no effect in a passive listener, and browsers may treat wheel listeners
  // on the document as passive by default.
  document.addEventListener('wheel', follow, { passive: false });
}
