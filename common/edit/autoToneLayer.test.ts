/*
 * Follows a stored layer from reading to effect: what `normalizeAutoToneLayer` mends or refuses,
 * what the layer then does to the sliders and the master curve, and what the HLG functions take
 * out. `layerWith` fills in from `STORED`, so a case names only what it changes.
 */
import { assert, expect, it } from 'vitest';
import { applyAutoToneLayer, autoToneMasterCurve, normalizeAutoToneLayer } from './autoToneLayer.ts';
import { DEFAULT_PARAMS } from './editParams.ts';
import {
  sanitizeHlgHeifAutoToneLayer,
  sanitizePersistedHlgAutoToneParams,
  stripUnsupportedHlgHeifParams,
} from './hlg.ts';

/**
 * Exposure starts close to its limit of 5, so that a full correction runs into it.
 */
const STORED = { contribution: { exposure: 1, whites: 12 }, manualBase: { exposure: 4.5, whites: 5 } };

function layerWith(values: object = {}) {
  const layer = normalizeAutoToneLayer({ ...STORED, ...values });
  assert(layer);
  return layer;
}

it('reads a layer as far as it can be used', () => {
  const stored = {
    enabled: 'false',
    amount: 200,
    contribution: { exposure: 7 },
    manualBase: { exposure: 7 },
  };
  // An empty target is unusable, and that costs the layer its curve but nothing else.
  const layer = layerWith({ ...stored, curve: { base: [43, 85, 128, 170, 213], target: [] } });
  expect(layer).toMatchObject({
    version: 2,
    curve: undefined,
    enabled: true,
    amount: 150,
    cameraMatchAmount: 0,
  });
  // A contribution has no bounds and keeps its 7; the manual base is held to the slider's range.
  expect([layer.contribution.exposure, layer.manualBase.exposure, layer.manualBase.blacks]).toEqual([
    7, 5, 0,
  ]);
  expect(normalizeAutoToneLayer({ ...STORED, manualBase: null })).toBeNull();
});

it.each([
  [{ amount: 150 }, 5, 23],
  [{ amount: 25 }, 4.75, 8],
  [{ enabled: false }, 4.5, 5],
])('sets the sliders with %j', (values, exposure, whites) => {
  const params = { ...DEFAULT_PARAMS, tint: 3 };
  // At 150 percent, whites are 5 + 12 * 1.5 = 23, and exposure would be 6 but stops at 5.
  expect(applyAutoToneLayer(params, layerWith(values))).toEqual({ ...params, exposure, whites });
});

it.each([
  [100, true, [-2, 0, 0, 255, 255], true],
  [50, true, [-2, 0, 20, 255, 255], true],
  [50, false, [-2, 0, 0, 255, 255], true],
  [0, false, [-2, 0, 40, 255, 255], false],
])('at %d percent, blends from a curve that was on: %s', (amount, wasOn, master, enabled) => {
  // Only the middle value differs, 40 against 0, so half strength gives 20. If curves were off,
  // the blend starts from the default curve and the 40 plays no part.
  const curve = { base: [-2, 0, 40, 255, 255], target: [-2, 0, 0, 255, 255], enabled: wasOn };
  expect(autoToneMasterCurve(layerWith({ amount, curve }))).toEqual({ master, enabled });
});

it('takes out what an HDR HEIF cannot carry, and leaves a clean value the same object', () => {
  const layer = sanitizeHlgHeifAutoToneLayer(layerWith());
  expect(layer).toMatchObject({
    contribution: { exposure: 1, whites: 0 },
    manualBase: { exposure: 4.5, whites: 0 },
  });
  expect(sanitizeHlgHeifAutoToneLayer(layer)).toBe(layer);

  const params = { ...DEFAULT_PARAMS, exposure: 5, whites: 17, fixedKelvin: 5000 };
  const stripped = stripUnsupportedHlgHeifParams(params);
  expect(stripped).toEqual({ ...params, whites: 0 });
  expect(stripUnsupportedHlgHeifParams(stripped)).toBe(stripped);

  // The whites of 17 are 5 by hand and 12 from the layer; only the 12 go.
  expect(sanitizePersistedHlgAutoToneParams(params, { autoTone: layerWith() })).toEqual({
    ...params,
    whites: 5,
  });
  expect(sanitizePersistedHlgAutoToneParams(params, { autoTone: layerWith({ enabled: false }) })).toBe(
    params,
  );
});
