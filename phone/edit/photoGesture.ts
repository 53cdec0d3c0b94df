/** One finger on the photo: sideways it adjusts the focused slider, up and down it moves the focus. */
import { isEditMode } from '../page/screen.ts';
import { previewIsZoomed, swipeGuard } from '../viewer/view.ts';
import { edit, isCropping } from './editState.ts';
import { adjustableKey, cycleFocusedSlider } from './focus.ts';
import { holdSlider, letGoOfSlider } from './sliderRow.ts';
import { applySliderValue } from './sliders.ts';
import { createFineDrag, type PhoneSliderKey, type TimedPoint, timedPointOf } from './sliderTable.ts';

interface Gesture {
  start: TimedPoint;
  axis?: 'horizontal' | 'vertical';
  /**
   * Created at the first adjusting move and kept until the finger lifts, so the drag stays with
   * the slider it began on even if the focus changes meanwhile.
   */
  adjustment?: { key: PhoneSliderKey; valueAt: (finger: TimedPoint) => number };
}

export function listenForAdjustingOnPhoto(area: HTMLElement): void {
  let gesture: Gesture | undefined;

  function drop(): void {
    if (gesture?.adjustment) letGoOfSlider();
    gesture = undefined;
  }

  area.addEventListener('pointerdown', (event) => {
    // A second finger's pointerdown comes through here too: it ends a running adjustment and, not
    // being primary, starts none of its own.
    drop();
    const isOneFinger = event.pointerType === 'touch' && event.isPrimary;
    if (isOneFinger && isEditMode() && !isCropping() && !previewIsZoomed())
      gesture = { start: timedPointOf(event) };
  });
  area.addEventListener(
    'pointermove',
    (event) => gesture && follow(gesture, timedPointOf(event), area.clientWidth),
  );
  area.addEventListener('pointerup', (event) => {
    if (gesture) finish(gesture, timedPointOf(event));
    drop();
  });
  area.addEventListener('pointercancel', drop);
}

/**
 * Stays undefined until the finger is 10 pixels off in one direction and that direction clearly
 * leads; follow then asks again at the next move. With 12 across and 9 down, 12 is not above 12.6,
 * so nothing is decided; with 14 across it is horizontal.
 */
function axisOf(start: TimedPoint, finger: TimedPoint): Gesture['axis'] {
  const [across, down] = [Math.abs(finger.x - start.x), Math.abs(finger.y - start.y)];
  if (Math.max(across, down) < 10) return undefined;
  if (down > 1.4 * across) return 'vertical';
  return across > 1.4 * down ? 'horizontal' : undefined;
}

function follow(gesture: Gesture, finger: TimedPoint, width: number): void {
  const { start } = gesture;
  const key = adjustableKey();
  gesture.axis ??= axisOf(start, finger);
  if (gesture.axis !== 'horizontal' || finger.time - start.time < 80 || !key || !edit.isKnown) return;
  // The drag is measured from where the finger is now, so the pixels spent on deciding the axis
  // cause no jump. The height is still that of the first touch, since precision falls with the
  // distance from there.
  gesture.adjustment ??= {
    key,
    valueAt: createFineDrag(key, edit.params[key], width, { ...finger, y: start.y }),
  };
  holdSlider(gesture.adjustment.key);
  applySliderValue(gesture.adjustment.key, gesture.adjustment.valueAt(finger), 'live');
}

function finish({ start, axis, adjustment }: Gesture, finger: TimedPoint): void {
  // Applies the value that is already stored once more, just to pass on the 'release' phase.
  if (adjustment) applySliderValue(adjustment.key, edit.params[adjustment.key], 'release');
  const down = finger.y - start.y;
  const isFlick = axis === 'vertical' && finger.time - start.time < 700 && Math.abs(down) >= 40;
  if (isFlick && !swipeGuard.isOn()) cycleFocusedSlider(down < 0 ? -1 : 1);
}
