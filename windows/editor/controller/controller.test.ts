import { expect, it, onTestFinished, vi } from 'vitest';
import { ALL_SLIDER_KEYS } from '../../../common/edit/editParams.ts';
import { MASTER_TONE_CURVE_PRESETS } from '../../../common/edit/toneCurvePresets.ts';
import { runCommand } from '../../commands/index.ts';
import { findKeyConflicts } from '../../commands/testing/findKeyConflicts.ts';
import { allEditorCommands } from '../commands/editorCommands.ts';
import { editorContext } from '../commands/editorContext.ts';
import { commit, handleUndo } from '../session/commit.ts';
import { editorDialog } from '../session/dialogs.ts';
import { useEditor } from '../session/editorStore.ts';
import { exampleEditor } from '../session/testing/exampleEditor.ts';
import { controllerCommands } from './controllerCommands.ts';
import { serveController } from './serveController.ts';

const initial = useEditor.getState();
const commands = [...allEditorCommands, ...controllerCommands];

async function openedEditor(address?: string) {
  const editor = exampleEditor(['a.jpg', 'b.jpg'], { address });
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} });
  vi.stubGlobal('document', { querySelector: () => null });
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw, 16));
  vi.stubGlobal('cancelAnimationFrame', clearTimeout);
  useEditor.setState(initial);
  editorDialog.setState(null, true);
  const stop = serveController((key, ..._values) => key);
  if (stop) onTestFinished(stop);
  await editor.open('a.jpg');
  return editor;
}

/** Within one frame: a name is a command, `knob:2` a turn, `knob:2:shift` one with a key held, `knob:` a press. */
function operate(inputs: string): void {
  for (const input of inputs.split(' ')) {
    const [name, delta, key] = input.split(':');
    const trigger = delta === undefined ? 'controllerName' : delta ? 'knobTurn' : 'knobPress';
    const command = commands.find((each) => each[trigger] === name);
    const modifiers = { shiftKey: key === 'shift', altKey: key === 'alt' };
    if (command) runCommand(command, editorContext(), { delta: Number(delta), modifiers });
  }
}

function seen() {
  const { edit, ...state } = useEditor.getState();
  return {
    ...state,
    ...edit,
    ...edit.params,
    ...edit.toneCurveChannels,
    dialog: editorDialog.getState()?.kind,
  };
}

it('gives no name or knob to two commands, and leaves stars and labels to browser and viewer', () => {
  expect(findKeyConflicts(commands)).toEqual([]);
  expect(commands.filter(({ controllerName = '' }) => /^(rat|label)/.test(controllerName))).toEqual([]);
});

it.each([
  ['exposure:9:shift exposure:-1', { exposure: 4.9, focusedSlider: 'exposure', drumVisible: true }],
  ['rotation:-3', { rotation: -0.3, cropEnabled: false }],
  ['rotation:5 rotation:', { rotation: 0, cropEnabled: true }],
  ['cropSize:-10', { cropSize: 90, cropEnabled: true }],
  ['tint:1 exposure:1 reset-focused', { tint: 2, exposure: 0 }],
  ['tint:1 tone-curve-fade reset-all', { tint: 0, toneCurveEnabled: false }],
  ['tint:1 brush-repair-toggle reset-focused', { tint: 2, brushArmed: true }],
  ['straighten-enter', { cropEnabled: true, focusedSlider: 'rotation' }],
  ['crop-enter crop-exit', { cropEnabled: false, focusedSlider: null }],
  ['tint:1 crop-exit', { cropEnabled: false, focusedSlider: 'tint' }],
  ['toneCurveChannel:-1', { toneCurveActiveChannel: 'blue' }],
  ['toneCurveChannel:5', { toneCurveActiveChannel: 'red' }],
  ['toneCurveChannel:2 toneCurveChannel:', { toneCurveActiveChannel: 'master' }],
  [
    'toneCurvePoint4:1:shift toneCurvePoint0:-2:alt',
    { master: [41, 85, 128, 170, 225], toneCurveEnabled: true },
  ],
  ['toneCurvePoint2:1 toneCurveChannel:1', { master: [43, 85, 132, 170, 213], red: [43, 85, 128, 170, 213] }],
  [
    'tone-curve-highlight-roll toneCurvePoint4:1 toneCurvePoint3:1',
    { master: MASTER_TONE_CURVE_PRESETS['hi-roll'].with(10, 226) },
  ],
  ['tone-curve-soft-s tone-curve-linear', { toneCurveEnabled: false }],
  ['tone-curve-warm-hi tone-curve-linear', { toneCurveEnabled: true, toneCurveActiveChannel: 'master' }],
  ['editmode-copy', { dialog: 'copy' }],
  ['editmode-export-open', { dialog: 'export' }],
])('%s', async (inputs, expected) => {
  const editor = await openedEditor();
  operate(inputs);
  await editor.wait(20);
  expect(seen()).toMatchObject(expected);
});

it('moves the crop as far as the edge', async () => {
  const editor = await openedEditor();
  commit({ cropRect: { x: 0.25, y: 0.25, w: 0.5, h: 0.5 } });
  operate('cropMoveX:99:shift cropMoveY:-2');
  await editor.wait(20);
  expect(seen()).toMatchObject({ cropRect: { x: 0.5, y: 0.24, w: 0.5, h: 0.5 }, cropEnabled: true });
});

it('commits a fast turn once a frame, and undoes it in one step', async () => {
  const editor = await openedEditor();
  const edits = new Set();
  onTestFinished(useEditor.subscribe(({ edit }) => edit.params.tint !== 0 && edits.add(edit)));
  for (let frame = 0; frame < 3; frame++) {
    operate('tint:1 contrast:1 tint:1 tint:1');
    await editor.wait(16);
  }
  expect([edits.size, seen().tint]).toEqual([3, 18]);
  handleUndo();
  expect(seen().tint).toBe(0);
});

it('keeps a turn with the still that it was for', async () => {
  const editor = await openedEditor();
  operate('exposure:3 edit-next-image');
  await editor.wait();
  expect([editor.stored('a.jpg').exposure, seen().still?.path, seen().exposure]).toEqual([
    0.3,
    editor.pathOf('b.jpg'),
    0,
  ]);
});

it('reports every slider twice as a still opens, then what changes', async () => {
  const editor = await openedEditor();
  expect(editor.sent('loupedeckNotifySlider')).toHaveLength(1 + 2 * ALL_SLIDER_KEYS.length);
  editor.requests.length = 0;
  operate('exposure:60 toneCurveChannel:1');
  await editor.wait(100);
  expect(editor.sent('loupedeckNotifySlider').flat()).toEqual([
    { key: 'toneCurveChannel', value: 1, label: 'Curve Ch.', formatted: 'RED', valueIsKelvin: false },
    { key: 'exposure', value: 5, label: 'edit.slider.exposure', formatted: '+5.00', valueIsKelvin: false },
  ]);
});

it('tells the console nothing of the editor that a phone drives', async () => {
  const editor = await openedEditor('kivoma-app://app/preview.html?remoteWorker=edit');
  expect(editor.requests.filter(([name]) => name.startsWith('loupedeck'))).toEqual([]);
});
