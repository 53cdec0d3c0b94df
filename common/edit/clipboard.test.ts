/*
 * Checks what a copied edit takes along and what pasting it changes in a picture that already has
 * an edit. Clips come either from a stored row or from hand-chosen keys, and are pasted onto a
 * target with its own tint, crop and look, so that losses and leftovers both show. The later cases
 * read the stored result back as an edit, to see that an auto tone doesn't undo what was pasted.
 */
import { assert, expect, it } from 'vitest';
import { applyAutoToneLayer } from './autoToneLayer.ts';
import {
  buildPersistedEditPayloadFromClipboard,
  createClipboardFromRow,
  type EditClipboard,
} from './clipboard.ts';
import { editOfRow } from './edit.ts';
import { DEFAULT_PARAMS } from './editParams.ts';
import { createPayload } from './storedEdit.ts';

const A = { x: 0, y: 0, w: 0.5, h: 0.5 };
/**
 * As large as A but placed elsewhere, so x and y tell whose crop has won.
 */
const B = { x: 0.5, y: 0.5, w: 0.5, h: 0.5 };
const CURVE = [20, 85, 128, 170, 213];
const TARGET = { cropRect: A, pictureControl: 'neutral' };

/**
 * The crop state holds more than a single key asks for. That way a paste that brings too much is
 * noticed.
 */
const chosen = (keys: string[], params = {}): EditClipboard => ({
  keys,
  params,
  cropMode: 'merge',
  cropJson: JSON.stringify({
    cropRect: B,
    autoCropEnabled: false,
    baseRotationDelta90: 1,
    toneCurveEnabled: true,
    toneCurvePoints: CURVE,
  }),
});

/**
 * Values in `cropState` override those of `TARGET`. The returned `cropState` is null when the
 * payload has no crop JSON.
 */
function paste(clip: EditClipboard, { cropState = {}, sourcePath = '/p/a.nef', mergeSdkState = false } = {}) {
  const existingRow = createPayload({ tint: 4 }, { ...TARGET, ...cropState });
  const target = { existingRow, size: null, sourcePath };
  const payload = buildPersistedEditPayloadFromClipboard({ clip, ...target, mergeSdkState });
  return {
    payload,
    params: JSON.parse(payload.paramsJson),
    cropState: JSON.parse(payload.cropJson ?? 'null'),
  };
}

// A curve that is merely switched off still counts as a change, while the look `asshot` adds no
// key. An edit without changes gives no clipboard at all, hence undefined.
it.each([
  [{ exposure: 1 }, { toneCurveEnabled: false, pictureControl: 'asshot' }, ['exposure', 'toneCurve']],
  [{ exposure: 1 }, { activeDLighting: 'low' }, ['exposure', 'activeDLighting']],
  [[], {}, undefined],
])('copies of %j and %j the keys %j', (params, cropState, keys) => {
  expect(createClipboardFromRow(createPayload(params, cropState))?.keys).toEqual(keys);
});

it('replaces the crop state with that of a whole edit, also one that has its look among the sliders', () => {
  const clip = createClipboardFromRow(createPayload({ exposure: 0.5, pictureControl: 'vivid' }, null));
  assert(clip);
  expect(paste(clip).params).toEqual({ ...DEFAULT_PARAMS, exposure: 0.5, tint: 4 });
  // The look was copied from the sliders but lands in the crop state, where the target's crop and
  // neutral look give way to it. With `mergeSdkState` it is found among the sliders instead.
  expect(paste(clip).cropState).toEqual({ pictureControl: 'vivid' });
  expect(paste(clip, { mergeSdkState: true }).params.pictureControl).toBe('vivid');
});

it('gives the crop of a square shot its place in what another camera has kept, which is not known yet', () => {
  const square = { x: 0.25, y: 0, w: 0.5, h: 1 };
  const crop = {
    cropRect: { x: 0.25, y: 0.25, w: 0.25, h: 0.5 },
    sourceCropRect: square,
    cropPreset: 'free',
  };
  const clip = { ...chosen(['cropSize']), cropJson: JSON.stringify(crop) };
  // The target's camera crop is unknown, so the crop is expressed within the square: x = (0.25 −
  // 0.25) / 0.5 = 0 and w = 0.25 / 0.5 = 0.5. Once the target has the same square, the original
  // numbers come back.
  expect(paste(clip).cropState.cropRect).toEqual({ x: 0, y: 0.25, w: 0.5, h: 0.5 });
  const known = paste(clip, { cropState: { sourceCropRect: square } });
  expect(known.cropState.cropRect).toEqual(crop.cropRect);
});

it('leaves the crop alone when an edit without one is pasted', () => {
  const clip = createClipboardFromRow(createPayload({ exposure: 0.5 }, null));
  assert(clip);
  // The target has both a size and a camera crop of its own, and still its crop state must come
  // back unchanged.
  const crop = { cropRect: A, sourceCropRect: { ...A, w: 0.6 } };
  const target = { existingRow: createPayload({}, crop), size: { w: 784, h: 784 }, sourcePath: '/p/a.dng' };
  expect(JSON.parse(buildPersistedEditPayloadFromClipboard({ clip, ...target }).cropJson ?? '')).toEqual(
    crop,
  );
});

it.each([
  ['cropSize', { cropRect: B, autoCropEnabled: false, baseRotationDelta90: 1 }],
  ['transformV', { autoCropEnabled: false }],
  ['toneCurve', { toneCurveEnabled: true, toneCurvePoints: CURVE }],
])('brings along with %s only what belongs to it', (key, brought) => {
  // Whatever the key does not bring stays as the target had it, such as its look, or crop A when
  // only the curve is pasted.
  expect(paste(chosen([key])).cropState).toEqual({ ...TARGET, ...brought });
});

it('keeps a pasted curve from being replaced by that of an auto tone', () => {
  // The auto tone's target curve differs from the pasted one, so the result shows which of them is
  // in force. The auto tone itself stays on.
  const curve = { base: CURVE, target: [-2, 0, 9, 255, 255] };
  const { payload } = paste(chosen(['toneCurve']), {
    cropState: { autoTone: { curve, contribution: {}, manualBase: {} } },
  });
  expect(editOfRow(payload)).toMatchObject({
    toneCurveChannels: { master: CURVE },
    autoTone: { enabled: true },
  });
});

it.each([true, false])('keeps a pasted slider when an auto tone that is on (%s) is switched', (enabled) => {
  const autoTone = { enabled, contribution: { exposure: 0.5, contrast: 9 }, manualBase: {} };
  const { payload } = paste(chosen(['exposure'], { exposure: 2 }), { cropState: { autoTone } });
  const edit = editOfRow(payload);
  assert(edit.autoTone);
  // Switching the auto tone off must not take its 0.5 out of the pasted exposure, which stays 2.
  // Contrast was not pasted and ends at 0.
  const switched = applyAutoToneLayer(edit.params, { ...edit.autoTone, enabled: false });
  expect(switched).toMatchObject({ exposure: 2, contrast: 0 });
});

// The engine is pinned only when both conditions hold, a `.nef` file and a temperature other than
// 0; the other two rows each break one of them.
it.each([
  ['/p/a.nef', 5500, 'nikon-sdk'],
  ['/p/a.nef', 0, undefined],
  ['/p/a.arw', 5500, undefined],
])('pins for %s with %d K the engine %s', (sourcePath, fixedKelvin, engine) => {
  expect(paste(chosen(['fixedKelvin'], { fixedKelvin }), { sourcePath }).cropState.engine).toBe(engine);
});
