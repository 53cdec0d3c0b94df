/** The page evaluates no curve: it names a preset and an amount, and the desktop's editor applies them. */
import { AUTO_TONE_AMOUNT } from '../../common/edit/autoToneLayer.ts';
import {
  MASTER_TONE_CURVE_LABELS,
  MASTER_TONE_CURVE_PRESET_IDS,
  type MasterToneCurvePreset,
  TONE_COLOR_PRESETS,
  type ToneColorPreset,
} from '../../common/edit/toneCurvePresets.ts';
import { bound, box, button, element, span, switchRow, toggle } from '../page/elements.ts';
import { update } from '../page/state.ts';
import { edit } from './editState.ts';
import { scheduleControl, sendRemoteControl, sendScheduledControl } from './liveEdit.ts';
import { createRange, holdSlider, letGoOfSlider } from './sliderRow.ts';
import type { Tone } from './toneRecord.ts';

const COLOR_GRADES: readonly ToneColorPreset[] = ['warm', 'neutral', 'cool'];
const AUTO_NOTE =
  'Auto adjusts only Kivo development parameters. Turn it off to restore the manual base without losing it.';

/** The desktop reports a change after 220 ms at the earliest. A report that comes sooner is about an older one. */
const NOTHING_NEW_MS = 200;

/**
 * Makes a new tone record from the old one, so fields that are not named in the change keep their
 * values.
 */
const setTone = (change: Partial<Tone>) => update(edit, { tone: { ...edit.tone, ...change } });

/**
 * Reads the preset and the amount from the state when called, so setTone has to come first. A tap
 * passes true for `recordHistory`. The steps of a drag pass false, because the drag has already
 * sent its own history message.
 */
function masterControl(recordHistory: boolean, reason: string) {
  const { preset, amount } = edit.tone;
  return { action: 'tone-curve-master-set', crop: { preset, amount, recordHistory }, reason };
}

/**
 * Sends the switch and the amount together, whichever of the two has changed, so one message
 * describes the whole auto tone.
 */
function autoControl(recordHistory: boolean, reason: string) {
  const { isAutoOn: enabled, autoAmount: amount } = edit.tone;
  return { action: 'auto-tone-set', crop: { enabled, amount, recordHistory }, reason };
}

/**
 * No drag happens here. The amount slider is held and let go at once to pass on the 200 ms during
 * which a report still describes the older tone.
 */
function choosePreset(preset: MasterToneCurvePreset): void {
  holdSlider('amount');
  letGoOfSlider(NOTHING_NEW_MS);
  setTone({ preset });
  sendRemoteControl(masterControl(true, 'tone-curve-preset'));
}

/**
 * The grade travels without an amount, since the percentage belongs to the overall curve alone.
 */
function chooseColor(color: ToneColorPreset): void {
  setTone({ color });
  sendRemoteControl({
    action: 'tone-color-set',
    crop: { color, recordHistory: true },
    reason: 'tone-color-preset',
  });
}

function switchAutoTone(isAutoOn: boolean): void {
  setTone({ isAutoOn });
  sendRemoteControl(autoControl(true, 'auto-tone-toggle'));
}

/**
 * Carries neither amount nor switch state, unlike switchAutoTone. It can be repeated while auto
 * tone is on, which is how the recalculate button uses it.
 */
export function applyAutoTone(): void {
  setTone({ isAutoOn: true });
  sendRemoteControl({ action: 'auto' });
}

/**
 * The keys do double duty: each is the field of the tone record that its slider reads and writes,
 * and the name under which the slider is held.
 */
const AMOUNTS = {
  amount: {
    name: 'Tone amount',
    max: 100,
    // A curve drawn by hand has no preset that could be scaled, and the straight line shows no
    // percentage, so the slider is disabled for both.
    isOn: () => edit.tone.preset !== null && edit.tone.preset !== 'linear',
    start: { action: 'tone-curve-history', reason: 'tone-amount-start' },
    live: () => masterControl(false, 'tone-amount-live'),
  },
  autoAmount: {
    name: 'Auto Tone amount',
    max: AUTO_TONE_AMOUNT.max,
    isOn: () => edit.tone.isAutoOn,
    start: { action: 'auto-tone-history', reason: 'auto-tone-amount-start' },
    // A function rather than a finished message, so that each step of a drag picks up the amount
    // just stored.
    live: () => autoControl(false, 'auto-tone-amount-live'),
  },
};

/** One drag is one step of the editor's history. */
function createAmountSlider(key: keyof typeof AMOUNTS): HTMLElement {
  const { name, max, isOn, start, live } = AMOUNTS[key];
  const input = createRange(name, { min: 0, max, step: 1 }, () => edit.tone[key]);
  let isEditing = false;
  // The start message goes out once, before the first new value, so that it precedes all live
  // ones. A drag from 40 to 43 with three input events sends one start, stores three amounts and
  // schedules three live messages.
  input.oninput = () => {
    if (!isEditing) sendRemoteControl(start);
    isEditing = true;
    holdSlider(key);
    setTone({ [key]: input.valueAsNumber });
    // Has to follow setTone, since live() reads the state and would otherwise carry the amount of
    // the step before.
    scheduleControl(live());
  };
  // Several events may report the end of one drag, such as pointerup and change. The first one
  // clears the flag and sends what is still scheduled; the others return at once.
  const end = () => {
    if (!isEditing) return;
    isEditing = false;
    letGoOfSlider();
    sendScheduledControl();
  };
  // A held arrow key reports a change for every step.
  let isKeyDown = false;
  input.onkeydown = () => {
    isKeyDown = true;
  };
  // Losing the focus counts as releasing the key, since the keyup then goes to another element.
  input.onkeyup = input.onblur = () => {
    isKeyDown = false;
    end();
  };
  // Ends an edit that came without a key. While a key is down the change is ignored, and keyup
  // ends the whole run as one edit.
  input.onchange = () => isKeyDown || end();
  // Listens on the document because the finger may have left the slider by the time it is lifted.
  document.addEventListener('pointerup', end);
  return bound(input, () => ({ disabled: !isOn() }));
}

const heading = (title: string, value: () => string = () => '') =>
  box(
    'tone-heading',
    element('h3', {}, title),
    bound(span('muted'), () => ({ textContent: value() })),
  );

/**
 * With a curve or colors set by hand, the preset or color is null, so no button of that row
 * appears pressed.
 */
export function createToneControls(): HTMLElement {
  const presets = MASTER_TONE_CURVE_PRESET_IDS.map((preset) =>
    toggle(
      () => edit.tone.preset === preset,
      { onclick: () => choosePreset(preset) },
      MASTER_TONE_CURVE_LABELS[preset],
    ),
  );
  const grades = COLOR_GRADES.map((color) =>
    toggle(
      () => edit.tone.color === color,
      { className: `grade-${color}`, onclick: () => chooseColor(color) },
      TONE_COLOR_PRESETS[color].label,
    ),
  );
  return box(
    'tone-controls',
    heading('Overall Tone', () => (edit.tone.preset === 'linear' ? 'Linear' : `${edit.tone.amount}%`)),
    box('presets', ...presets),
    createAmountSlider('amount'),
    heading('Color Grade'),
    box('presets', ...grades),
  );
}

export function createAutoToneControls(): HTMLElement {
  return box(
    'tone-controls',
    switchRow('Auto Tone', () => edit.tone.isAutoOn, switchAutoTone),
    heading('Amount', () => `${edit.tone.autoAmount}%`),
    createAmountSlider('autoAmount'),
    button({ onclick: applyAutoTone }, 'Recalculate from Image'),
    element('p', { className: 'muted' }, AUTO_NOTE),
  );
}
