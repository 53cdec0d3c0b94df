import { mapValues } from 'es-toolkit';
import { expect, it } from 'vitest';
import { AUTO_TONE_BOUNDS, normalizeAutoToneLayer } from '../../../common/edit/autoToneLayer.ts';
import { DEFAULT_CROP } from '../../../common/edit/crop.ts';
import { DEFAULT_EDIT, type Edit, withCameraCrop } from '../../../common/edit/edit.ts';
import type { EditParams } from '../../../common/edit/editParams.ts';
import { DEFAULT_TONE_CURVE_POINTS as LINEAR } from '../../../common/edit/toneCurve.ts';
import { autoToneAfterManualChange, withCropRefitted, withQuarterTurns } from './editRules.ts';

const SIZE = { w: 6000, h: 4000 };
const moved = (edit: Edit, values: Partial<EditParams>): Edit => ({
  ...edit,
  params: { ...edit.params, ...values },
});
const near = (rect: object) => mapValues({ ...rect }, (value) => expect.closeTo(value, 4));

it.each([true, false])('hands a slider or the curve over to the user (auto tone on: %s)', (enabled) => {
  const autoTone = normalizeAutoToneLayer({
    version: 2,
    enabled,
    curve: { base: LINEAR, target: LINEAR },
    contribution: mapValues(AUTO_TONE_BOUNDS, () => 1),
    manualBase: mapValues(AUTO_TONE_BOUNDS, () => 0),
  });
  const edit = { ...DEFAULT_EDIT, autoTone };
  expect(autoToneAfterManualChange(edit, moved(edit, { saturation: 9 }))).toBe(autoTone);
  expect(autoToneAfterManualChange(edit, moved(edit, { exposure: 2 }))).toMatchObject({
    manualBase: { exposure: 2, shadows: 0 },
    contribution: { exposure: enabled ? 0 : 1, shadows: 1 },
    curve: autoTone?.curve,
  });
  expect(autoToneAfterManualChange(edit, { ...edit, toneCurveEnabled: true })?.curve).toBeUndefined();
});

it('refits the crop to a new shape, but keeps a rectangle that came with it', () => {
  const square = { ...DEFAULT_EDIT, cropPreset: '1:1' };
  expect(withCropRefitted(DEFAULT_EDIT, square, SIZE, 0).cropRect).toEqual(
    near({ x: 1 / 6, y: 0, w: 2 / 3, h: 1 }),
  );
  const drawn = { ...square, cropRect: { x: 0, y: 0, w: 0.2, h: 0.3 } };
  expect(withCropRefitted(DEFAULT_EDIT, drawn, SIZE, 0)).toBe(drawn);
});

it.each([
  ['the slider tells its size', 40, 20],
  ['the slider stands elsewhere', 100, 50],
])('scales a free frame around its middle when %s', (_case, from, to) => {
  const free = { ...DEFAULT_EDIT, cropPreset: 'free', cropRect: { x: 0.1, y: 0.2, w: 0.2, h: 0.4 } };
  const drawn = moved(free, { cropSize: from });
  const { cropRect } = withCropRefitted(drawn, moved(free, { cropSize: to }), SIZE, 0);
  expect(cropRect).toEqual(near({ x: 0.15, y: 0.3, w: 0.1, h: 0.2 }));
});

const CAMERA = { x: 0, y: 0.1, w: 1, h: 0.8 };
const SQUARE = { x: 1 / 6, y: 0, w: 2 / 3, h: 1 };
const CORNER = { x: 0, y: 0, w: 0.5, h: 0.5 };

it.each<[string, Partial<Edit>, Partial<EditParams>, object]>([
  [
    'a crop at the edge',
    { cropPreset: '3:2', cropOrientation: 'landscape', cropRect: CORNER },
    { cropSize: 50 },
    { cropOrientation: 'portrait', cropRect: near({ x: 0.5, y: 0, w: 0.5, h: 0.5 }) },
  ],
  [
    'a free crop',
    { cropPreset: 'free', cropRect: { x: 0.1, y: 0.2, w: 0.3, h: 0.4 } },
    {},
    { cropRect: near({ x: 0.4, y: 0.1, w: 0.4, h: 0.3 }) },
  ],
  [
    'a picture shot at 1:1',
    withCameraCrop(DEFAULT_EDIT, SQUARE),
    {},
    { cropRect: near({ x: 0, y: 1 / 6, w: 1, h: 2 / 3 }) },
  ],
  [
    'a custom ratio',
    { cropCustomEnabled: true, cropCustomW: 3, cropCustomH: 4, cropRect: SQUARE },
    {},
    { cropRect: near({ x: 0, y: 1 / 6, w: 1, h: 2 / 3 }) },
  ],
  [
    'a keystone',
    {},
    { transformH: 10, transformV: -80, rotation: 3 },
    { params: { transformH: 80, transformV: 10, rotation: 3 } },
  ],
  ['an old turn', { baseRotationDelta90: 3 }, {}, { baseRotationDelta90: 0 }],
])('turns %s with the picture, and back', (_what, values, params, turned) => {
  const edit = moved({ ...DEFAULT_EDIT, ...values }, params);
  const onSide = withQuarterTurns(edit, 1);
  expect(onSide).toMatchObject(turned);
  const same = { ...edit, cropRect: near(edit.cropRect) };
  expect(withQuarterTurns(onSide, 3)).toEqual(same);
  expect([1, 1, 1].reduce(withQuarterTurns, onSide)).toEqual(same);
});

it('takes the shape to which the camera was set for the original one', () => {
  const shot = withCameraCrop(DEFAULT_EDIT, SQUARE);
  const smaller = moved(shot, { cropSize: 50 });
  expect(shot.params.cropSize).toBe(100);
  expect(withCropRefitted(shot, smaller, SIZE, 0).cropRect).toEqual(
    near({ x: 1 / 3, y: 0.25, w: 1 / 3, h: 0.5 }),
  );
});

const OWN = { x: 0.2, y: 0.2, w: 0.5, h: 0.5 };

it.each([
  ['no crop', {}, CAMERA],
  ['a turned picture', { baseRotationDelta90: 1 }, { x: 0.1, y: 0, w: 0.8, h: 1 }],
  ['the user’s crop', { cropRect: OWN, sourceCropRect: CAMERA }, OWN],
  ['a crop of the camera’s JPEG', { cropRect: OWN }, { x: 0.2, y: 0.26, w: 0.5, h: 0.4 }],
  ['a crop that the user has widened to the frame', { sourceCropRect: CAMERA }, DEFAULT_CROP],
])('brings the camera’s crop to %s', (_case, values, cropRect) => {
  expect(withCameraCrop({ ...DEFAULT_EDIT, ...values }, CAMERA)).toMatchObject({
    sourceCropRect: CAMERA,
    cropRect: near(cropRect),
  });
});
