/*
 * Measures made-up pixels and checks the sliders proposed for them, and what auto tone then makes
 * of an edit. The statistics go either straight to `proposeTone` or, through `auto`, to
 * `withAutoTone`. Several tests feed the resulting edit back in, through `auto` or `update`, to
 * show that a layer is replaced rather than stacked, can be scaled, and comes off again. The
 * expected numbers follow from the thresholds and gains in `proposeTone`, so tuning those means
 * changing them here.
 */
import { expect, it } from 'vitest';
import { AUTO_TONE_KEYS, normalizeAutoToneLayer } from '../autoToneLayer.ts';
import { DEFAULT_EDIT, type Edit } from '../edit.ts';
import type { EditParams } from '../editParams.ts';
import { evaluateCurve } from '../toneCurve.ts';
import { type AutoToneRequest, isAutoToneStale, updateAutoToneLayer, withAutoTone } from './autoTone.ts';
import { measureTone } from './measureTone.ts';
import { proposeTone } from './proposeTone.ts';

/** An even ramp of greys, each tinted by the same factors. */
function rampOf(darkest: number, brightest: number, tint = [1, 1, 1]) {
  const pixelAt = (_: unknown, index: number) => {
    // Divided by 999, not 1000, so that the last of the 1000 pixels is exactly `brightest`.
    const grey = darkest + ((brightest - darkest) * index) / 999;
    return [...tint.map((factor) => Math.round(grey * factor)), 255];
  };
  return measureTone(Array.from({ length: 1000 }, pixelAt).flat());
}

/**
 * Its median is 90 of 255, or 0.353. Against the target of 0.42 that gives log2(1.19) * 0.82, the
 * exposure of 0.21 that later tests count on.
 */
const FLAT = rampOf(60, 120);
const conditions = {
  cameraMatchAmount: 100,
  cameraMatchSignature: 'match',
  lensCorrectionSignature: 'libraw|/photos/a.nef|off|lensfun|off|lens|6000|4000|65',
};
const auto = (edit: Edit, request: Partial<AutoToneRequest> = {}, statistics = FLAT) =>
  withAutoTone(edit, statistics, {
    cause: 'button',
    conditions,
    takesCurves: true,
    isHlgSdkMode: false,
    ...request,
  });
const editWith = (params: Partial<EditParams>): Edit => ({
  ...DEFAULT_EDIT,
  params: { ...DEFAULT_EDIT.params, ...params },
});
/**
 * `unreachable` throws, so a missing layer fails the test at once and the result needs no null
 * check.
 */
const layerOf = (edit: Edit) => edit.autoTone ?? expect.unreachable();
/**
 * For changes that must yield an edit; an answer that asks for an analysis fails the test.
 */
function update(edit: Edit, enabled: boolean, amount?: number): Edit {
  const outcome = updateAutoToneLayer(edit, { enabled, amount }, conditions);
  return 'edit' in outcome ? outcome.edit : expect.unreachable();
}

// Exposure, highlights, shadows, whites, blacks, contrast, vibrance.
it.each([
  ['a flat picture', FLAT, [0.21, 0, 0, 8, -8, 6, 10]],
  ['a black picture', rampOf(0, 0), [0, 0, 0, 8, 0, 6, 3]],
  ['a dark picture, which stays dark', rampOf(30, 110), [0.25, 0, 0, 8, -8, 3, 5]],
  ['a bright picture, which stays bright', rampOf(150, 230), [-0.47, 0, 0, 3, -8, 3, 4]],
  ['a sunset', rampOf(100, 200, [1, 0.7, 0.5]), [-0.05, 0, 0, 8, -8, 3, 0]],
])('proposes for %s', (_what, statistics, sliders) => {
  // The columns follow the order of `AUTO_TONE_KEYS`. The black picture keeps exposure 0 because
  // its median is too low to be scaled to a target.
  expect(AUTO_TONE_KEYS.map((key) => proposeTone(statistics).sliders[key])).toEqual(sliders);
});

it('opens deep shadows and holds clipped highlights back', () => {
  // The median of 107 is already at the target, so exposure stays 0. White at 255 gives (0.94 - 1)
  // * 95, about -6 for the highlights. Shadows above 10 rule out contrast.
  const greys = [...Array(30).fill(10), ...Array(60).fill(107), ...Array(10).fill(255)];
  const { sliders } = proposeTone(measureTone(greys.flatMap((grey) => [grey, grey, grey, 255])));
  expect(sliders).toMatchObject({ exposure: 0, shadows: 12, highlights: -6, contrast: 0 });
});

it('works through a curve for the button, and through the sliders for the key', () => {
  const byButton = auto(DEFAULT_EDIT);
  // Beside the curve, only exposure and vibrance remain sliders; the proposed blacks of -8 move
  // into the curve.
  expect(byButton).toMatchObject({
    toneCurveEnabled: true,
    params: { exposure: 0.21, blacks: 0, vibrance: 10 },
  });
  expect(evaluateCurve(byButton.toneCurveChannels.master, 64)).toBeLessThan(63.5);
  // The layer, curve included, has to survive being stored as JSON and read back.
  expect(normalizeAutoToneLayer(JSON.parse(JSON.stringify(byButton.autoTone)))).toEqual(byButton.autoTone);
  expect(auto(DEFAULT_EDIT, { cause: 'key' })).toMatchObject({
    toneCurveEnabled: false,
    params: { blacks: -8 },
  });
  // The layer already has a curve, so the key renews that instead of turning to the sliders.
  expect(auto(byButton, { cause: 'key' })).toEqual(byButton);
});

it.each(['button', 'key'] as const)(
  'never piles up, and gives the own values back at amount 0 (%s)',
  (cause) => {
    const byHand = {
      ...editWith({ exposure: 0.3, blacks: 11 }),
      toneCurveEnabled: true,
      toneCurveChannels: { ...DEFAULT_EDIT.toneCurveChannels, master: [30, 80, 128, 180, 225] },
    };
    const once = auto(byHand, { cause });
    // The second run starts from the layer's `manualBase` and base curve. Starting from the
    // current sliders, exposure would climb from 0.51 to 0.72.
    expect(auto(once, { cause })).toEqual(once);
    // 999 is held at the maximum of 150 percent, which gives 0.3 + 0.315.
    expect(update(once, true, 999).params.exposure).toBeCloseTo(0.3 + 0.21 * 1.5);
    // The layer itself stays in the edit at amount 0, so it is taken out before comparing.
    expect({ ...update(once, true, 0), autoTone: null }).toEqual(byHand);
    expect({ ...update(once, false), autoTone: null }).toEqual(byHand);
    // A new analysis keeps the amount the user chose and doesn't return to 100.
    expect(layerOf(auto(update(once, true, 40), { cause })).amount).toBe(40);
  },
);

it('keeps to what the SDK honours in an HLG picture, and adds no colour to black and white', () => {
  const hlg = auto(DEFAULT_EDIT, { takesCurves: false, isHlgSdkMode: true });
  expect(hlg).toMatchObject({
    toneCurveEnabled: false,
    params: { contrast: 6, whites: 0, blacks: 0, vibrance: 0 },
  });
  // Saturation and vibrance are both below -95, so the proposed 10 is not added.
  expect(auto(editWith({ saturation: -100, vibrance: -100 })).params.vibrance).toBe(-100);
});

it('leaves a slider that was set by hand alone when it analyses again unasked', () => {
  const first = auto(DEFAULT_EDIT, { cause: 'key' });
  const layer = layerOf(first);
  // The state after exposure was set to 1 by hand: the value is in the base, and the layer adds
  // nothing to it.
  const moved = {
    ...first,
    autoTone: {
      ...layer,
      manualBase: { ...layer.manualBase, exposure: 1 },
      contribution: { ...layer.contribution, exposure: 0 },
    },
  };
  const brighter = rampOf(150, 230);
  // A contribution of 0 tells the reanalysis to keep its hands off exposure, while whites still go
  // from 8 to 3.
  expect(auto(moved, { cause: 'reanalysis' }, brighter).params).toMatchObject({ exposure: 1, whites: 3 });
  // The key was asked for, so it corrects the hand-set value as well: 1 - 0.47.
  expect(auto(moved, { cause: 'key' }, brighter).params.exposure).toBeCloseTo(0.53);
});

// In the first row only the path differs, and it holds a separator of its own. In the second, one
// of the three modes has changed.
it.each([
  [{ lensCorrectionSignature: 'libraw|D:\\moved|here\\a.nef|off|lensfun|off|lens|6000|4000|65' }, false],
  [{ lensCorrectionSignature: 'libraw|/photos/a.nef|off|lensfun|lensfun|lens|6000|4000|65' }, true],
  [{ lensCorrectionSignature: null }, true],
  [{ cameraMatchAmount: 60 }, true],
  [{ cameraMatchSignature: null }, true],
])('is stale after %o: %s', (change, isStale) => {
  expect(isAutoToneStale(layerOf(auto(DEFAULT_EDIT)), { ...conditions, ...change })).toBe(isStale);
});

it('asks for an analysis instead of switching on a layer that is missing or stale', () => {
  const off = update(auto(DEFAULT_EDIT), false);
  const changed = { ...conditions, cameraMatchAmount: 0 };
  expect(updateAutoToneLayer(DEFAULT_EDIT, { enabled: true }, conditions)).toEqual({ analyse: 'button' });
  expect(updateAutoToneLayer(off, { enabled: true }, changed)).toEqual({ analyse: 'reanalysis' });
  // `toBe`, because a change without effect must return the very same edit.
  expect(update(off, false)).toBe(off);
});
