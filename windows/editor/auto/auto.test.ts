import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { GeometryAuto } from '../../../common/edit/auto/autoGeometry.ts';
import { measureTone } from '../../../common/edit/auto/measureTone.ts';
import { DEFAULT_EDIT } from '../../../common/edit/edit.ts';
import { drawPicture } from '../../../common/testing/drawnPictures.ts';
import { detectLevel, detectUpright, measureStillTone, type StillPicture } from '../../edit/index.ts';
import { commitBaseRotation90 } from '../session/actions.ts';
import { commit, commitParams, handleUndo } from '../session/commit.ts';
import { NO_STILL, useEditor } from '../session/editorStore.ts';
import { historyFrom } from '../session/history.ts';
import { showEditorAlert } from '../session/showEditorAlert.ts';
import { applyAutoMode, useAutoBusy } from './autoGeometry.ts';
import { handleAuto, reanalyseAutoTone, setAutoToneAmount, setAutoToneEnabled } from './autoTone.ts';

vi.mock('../surface/liveSurface.ts', () => ({ getShownStill: () => ({}) }));
vi.mock('../../edit/autoCorrections.ts');
vi.mock('../session/showEditorAlert.ts');

const state = useEditor.getState;
const params = () => state().edit.params;
const UPRIGHT: GeometryAuto = { mode: 'all', values: { rotation: 1, transformH: 0, transformV: 20 } };
let stop: () => void;

function open(path: string) {
  const source = {
    kind: 'nikon-raw16',
    width: 3,
    height: 2,
    pixelData: new Uint8Array(36),
    isHLG: false,
  } as const;
  const picture: StillPicture = { engine: 'libraw', source };
  const tools = { edit: DEFAULT_EDIT, cropEnabled: false, autoAlsoStraighten: true };
  const still = { path, sourcePath: path, signal: new AbortController().signal };
  const shown = { picture, loadedPicture: picture, gpu: 'webgl2', history: historyFrom(tools) } as const;
  useEditor.setState({ ...NO_STILL, ...tools, ...shown, still, status: 'loaded' });
}

const matchCamera = (cameraMatchAmount: number) => commit({ librawAutoEvEnabled: true, cameraMatchAmount });

beforeEach(() => {
  vi.useFakeTimers();
  vi.mocked(measureStillTone)
    .mockReset()
    .mockReturnValue(measureTone(drawPicture(256, 256, (x) => 55 + x / 3).rgba));
  vi.mocked(detectLevel).mockReturnValue({
    mode: 'tilt',
    values: { rotation: 2, transformH: 0, transformV: 0 },
  });
  vi.mocked(detectUpright).mockResolvedValue(UPRIGHT);
  open('/a.arw');
  stop = reanalyseAutoTone();
});
afterEach(() => {
  stop();
  vi.useRealTimers();
});

it('tones and levels in one undo step', () => {
  commitParams({ clarity: 10 });
  const before = state().edit;
  handleAuto();
  expect(params().exposure).toBeGreaterThan(0);
  expect(state()).toMatchObject({ autoToneStatus: 'applied', geometryAuto: { mode: 'tilt' } });
  expect(params().rotation).toBe(2);
  handleUndo();
  expect(state()).toMatchObject({ edit: before, autoToneStatus: 'idle', geometryAuto: { mode: 'off' } });
});

it('gives back exactly what was set by hand at no strength, and when switched off', () => {
  commitParams({ exposure: -0.2 });
  handleAuto();
  commitParams({ vibrance: 33 });
  expect(state().autoToneStatus).toBe('modified');
  setAutoToneAmount(0);
  expect(params()).toMatchObject({ exposure: -0.2, vibrance: 33 });
  setAutoToneAmount(150);
  setAutoToneEnabled(false);
  expect(params()).toMatchObject({ exposure: -0.2, vibrance: 33 });
  expect(state()).toMatchObject({ autoToneStatus: 'idle', edit: { toneCurveEnabled: false } });
});

it.each([
  ['decode', { decodeStatus: 'decoding' }],
  ['lost graphics processor', { gpu: 'lost' }],
] as const)('waits for the %s', (_what, values) => {
  useEditor.setState(values);
  handleAuto();
  expect(state().edit).toBe(DEFAULT_EDIT);
});

it('measures again once the camera match has come to rest, and leaves the angle and hand-set sliders alone', () => {
  handleAuto();
  commitParams({ rotation: -7, exposure: 1.5 });
  for (const amount of [10, 20, 30]) {
    matchCamera(amount);
    vi.advanceTimersByTime(200);
  }
  vi.runAllTimers();
  expect(measureStillTone).toHaveBeenCalledTimes(2);
  expect(state().edit.autoTone?.cameraMatchAmount).toBe(30);
  expect(params()).toMatchObject({ rotation: -7, exposure: 1.5 });
});

it.each([
  ['the layer is switched off', () => setAutoToneEnabled(false)],
  ['the decode has failed', () => useEditor.setState({ decodeStatus: 'failed' })],
  ['another still is opened', () => open('/b.arw')],
])('does not measure again when %s meanwhile', (_what, change) => {
  handleAuto();
  matchCamera(10);
  change();
  vi.runAllTimers();
  expect(measureStillTone).toHaveBeenCalledOnce();
});

it.each([
  ['reset', 0, 0],
  ['reset, and then set by hand', 4, 4],
])('leaves an angle alone with Off that was %s', async (_what, angle, left) => {
  await applyAutoMode('tilt');
  commitParams({ rotation: 0 });
  expect(state().geometryAuto.mode).toBe('off');
  commitParams({ rotation: angle });
  await applyAutoMode('off');
  expect(params().rotation).toBe(left);
});

it('turns what Upright has put in with the picture', async () => {
  await applyAutoMode('all');
  commitBaseRotation90(1);
  expect(params()).toMatchObject({ rotation: 1, transformH: -20, transformV: 0 });
  await applyAutoMode('off');
  expect(params()).toMatchObject({ rotation: 0, transformH: 0, transformV: 0 });
});

it('says that Upright has failed', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.mocked(detectUpright).mockRejectedValue(new Error('The helper program has ended'));
  await applyAutoMode('all');
  expect(showEditorAlert).toHaveBeenCalledOnce();
  expect([state().edit, useAutoBusy.getState()]).toEqual([DEFAULT_EDIT, false]);
});

it('takes out with Off only what Upright has put in', async () => {
  const request = applyAutoMode('all');
  expect(useAutoBusy.getState()).toBe(true);
  await request;
  commitParams({ transformV: 25 });
  await applyAutoMode('off');
  expect(params()).toMatchObject({ rotation: 0, transformV: 5 });
});

it.each([
  ['another still was opened', () => open('/b.arw')],
  ['the still was opened anew', () => open('/a.arw')],
  ['Level was chosen', () => applyAutoMode('tilt')],
  ['Auto has levelled', () => handleAuto()],
  ['the angle was set by hand', () => commitParams({ rotation: 3 })],
  ['a step was undone', handleUndo],
  ['the picture was turned', () => commit({ baseRotationDelta90: 1 })],
])("drops Upright's answer when %s meanwhile", async (_what, change) => {
  commitParams({ exposure: 1 });
  await Promise.all([applyAutoMode('all'), change()]);
  expect(params().transformV).toBe(0);
  expect(useAutoBusy.getState()).toBe(false);
});
