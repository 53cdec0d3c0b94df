/**
 * What a controller's buttons and knobs do in the editor. Where a key or a menu does the same, both run one command.
 */
import { range } from 'es-toolkit';
import { ALL_SLIDER_KEYS, isSliderKey } from '../../../common/edit/editParams.ts';
import {
  MASTER_TONE_CURVE_LABELS,
  MASTER_TONE_CURVE_PRESET_IDS,
  MASTER_TONE_CURVE_PRESETS,
  type MasterToneCurvePreset,
} from '../../../common/edit/toneCurvePresets.ts';
import { applyAutoMode } from '../auto/autoGeometry.ts';
import { toggleCropSection } from '../commands/cropTool.ts';
import { editorCommands } from '../commands/editorCommands.ts';
import { type EditorCommand, type EditorContext, editorContext } from '../commands/editorContext.ts';
import { resetSlider } from '../commands/sliders.ts';
import { applyResetAllEdits, showDrum, showEditHud } from '../session/actions.ts';
import { pushImmediateHistorySnapshot } from '../session/commit.ts';
import { revealSection } from '../session/sections.ts';
import { isDevelopedAsHlg } from '../session/selectors.ts';
import { applyToneCurvePreset, applyToneCurveRgbPreset } from '../sidebar/curve/applyPresets.ts';
import {
  applyCropMove,
  applyKnobDelta,
  applyKnobReset,
  applyToneCurveChannelDelta,
  applyToneCurvePointDelta,
  openCropToolAt,
  resetToneCurveChannelToMaster,
} from './knobs.ts';
import { flushTurns } from './turns.ts';

const HUD_MS = 900;
const CURVE_KNOB_COUNT = 5;

type Action = Pick<EditorCommand, 'applies' | 'run'>;

const onCurve = (run: Action['run']): Action => ({ applies: ({ editor }) => !isDevelopedAsHlg(editor), run });

const curvePreset = (preset: MasterToneCurvePreset) =>
  onCurve(() =>
    applyToneCurvePreset({
      points: MASTER_TONE_CURVE_PRESETS[preset],
      label: MASTER_TONE_CURVE_LABELS[preset],
      enabled: preset !== 'linear',
      channel: 'master',
    }),
  );

function enterToneCurve(): void {
  revealSection('toneCurve');
  showEditHud((t) => t('edit.hud.toneCurve'), null, HUD_MS);
}

function resetFocused({ editor: { focusedSlider } }: EditorContext): void {
  if (isSliderKey(focusedSlider)) applyKnobReset(focusedSlider);
  else resetSlider(focusedSlider);
  showDrum();
}

function resetAll(): void {
  pushImmediateHistorySnapshot();
  applyResetAllEdits();
  showEditHud((t) => t('edit.hud.reset'), null, HUD_MS);
}

/** By the names that controllers send. The healing brush's button is in `brushCommands.ts`. */
const buttons: Record<string, Action> = {
  'edit-next-image': editorCommands.next,
  'edit-prev-image': editorCommands.previous,
  'auto-tone': editorCommands.autoTone,
  'reset-focused': { applies: editorCommands.resetSlider.applies, run: resetFocused },
  'reset-all': { run: resetAll },
  'editmode-copy': editorCommands.copy,
  'editmode-paste': editorCommands.paste,
  'editmode-export-open': editorCommands.export,
  'editmode-export-last': editorCommands.queueExport,

  'crop-enter': { run: () => openCropToolAt('cropSize') },
  'straighten-enter': { run: () => openCropToolAt('rotation') },
  'crop-exit': { applies: ({ editor }) => editor.cropEnabled, run: toggleCropSection },
  'geometry-auto-off': { run: () => applyAutoMode('off') },
  'geometry-auto-level': editorCommands.autoLevel,
  'geometry-auto-upright': { run: () => applyAutoMode('all') },

  'tone-curve-enter': onCurve(enterToneCurve),
  ...Object.fromEntries(MASTER_TONE_CURVE_PRESET_IDS.map((id) => [`tone-curve-${id}`, curvePreset(id)])),
  'tone-curve-highlight-roll': curvePreset('hi-roll'),
  'tone-curve-warm-hi': onCurve(() => applyToneCurveRgbPreset('warm')),
  'tone-curve-cool-shadow': onCurve(() => applyToneCurveRgbPreset('cool')),
  'tone-curve-channel-master': onCurve(resetToneCurveChannelToMaster),
};

const turn = (knob: string, action: Action): EditorCommand => ({
  id: `turn ${knob}`,
  knobTurn: knob,
  ...action,
});

const press = (knob: string, action: Action): EditorCommand => ({
  id: `press ${knob}`,
  knobPress: knob,
  ...afterTurns(action),
});

/** Applies waiting turns of the knobs first, so that everything happens in the order in which it was sent. */
const afterTurns = ({ applies, run }: Action): Action => ({
  applies,
  run(_context, input) {
    flushTurns();
    return run(editorContext(), input);
  },
});

export const controllerCommands: readonly EditorCommand[] = [
  ...Object.entries(buttons).map(([name, action]) => ({
    id: name,
    controllerName: name,
    ...afterTurns(action),
  })),
  ...ALL_SLIDER_KEYS.flatMap((key) => [
    turn(key, { run: (_, input) => applyKnobDelta(key, input) }),
    press(key, { run: () => applyKnobReset(key) }),
  ]),
  turn('cropMoveX', { run: (_, input) => applyCropMove('x', input) }),
  turn('cropMoveY', { run: (_, input) => applyCropMove('y', input) }),
  turn(
    'toneCurveChannel',
    onCurve((_, { delta }) => applyToneCurveChannelDelta(delta)),
  ),
  press('toneCurveChannel', onCurve(resetToneCurveChannelToMaster)),
  ...range(CURVE_KNOB_COUNT).map((index) =>
    turn(
      `toneCurvePoint${index}`,
      onCurve((_, input) => applyToneCurvePointDelta(index, input)),
    ),
  ),
];
