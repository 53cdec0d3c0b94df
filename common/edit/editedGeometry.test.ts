/*
 * Runs one focus area through different edits and expects its box in the stored preview, then
 * checks the size of the edited picture. Payloads carry the crops and turns, while the second
 * object describes the file's own picture.
 */
import { expect, it } from 'vitest';
import { editedSizes, transformAfPointForEditedPreview } from './editedGeometry.ts';
import { createPayload } from './storedEdit.ts';

/**
 * x and y are the middle of the box. Without geometry 6000 pixels shrink to 2048, so 4500 becomes
 * 1536, and y is a quarter of the rounded height 1365.
 */
const recorded = { x: 4500, y: 1000, w: 300, h: 200, imgW: 6000, imgH: 4000, areaMode: 'Single' };
const upright = { sourceOrientation: 1, pixelsUpright: true };
const lying = { sourceOrientation: 6, pixelsUpright: false };
const turned = { sourceOrientation: 6, pixelsUpright: true };
const cropped = (x: number, y: number, w: number, h: number) =>
  createPayload({}, { cropRect: { x, y, w, h } });
const shotAt = (cameraCrop: object) =>
  createPayload({}, { cropRect: cameraCrop, sourceCropRect: cameraCrop });
const portrait = [1023.75, 1536, 68.25, 102.4];

// The crop from 0.25 to 0.75 sees the box from 0.95 to 1.05; cut at 1, its middle is 0.975 * 2048
// = 1996.8. Where the crop ends at 0.5, both edges clamp to 1, which leaves no length and gives
// undefined.
it.each([
  ['no geometry', createPayload({}, {}), upright, [1536, 341.25, 102.4, 68.25]],
  ["a camera's own crop", shotAt({ x: 0.1, y: 0.1, w: 0.8, h: 0.8 }), upright, [1536, 341.25, 102.4, 68.25]],
  ['a quarter turn', createPayload({}, { baseRotationDelta90: 1 }), upright, portrait],
  ['a portrait with lying pixels', createPayload({}, null), lying, portrait],
  ['a portrait with upright pixels', createPayload({}, null), turned, portrait],
  ['a keystone', createPayload({ transformH: 50 }, { autoCropEnabled: true }), upright, [1576.9, 314]],
  ['a crop through the box', cropped(0.25, 0, 0.5, 0.5), upright, [1996.8, 682.5, 102.4, 136.5]],
  ['a crop that cuts it away', cropped(0, 0, 0.5, 1), upright, undefined],
])('finds the focus area after %s', (_name, row, turn, expected) => {
  const point = transformAfPointForEditedPreview(recorded, row, turn);
  const found = point && [point.x, point.y, point.w, point.h].slice(0, expected?.length);
  expect(found).toEqual(expected?.map((value) => expect.closeTo(value, 0)));
});

it.each([lying, turned])(
  'gives the size of a cropped portrait as it is seen and as it is stored: %o',
  (turn) => {
    expect(editedSizes(cropped(0, 0, 0.5, 1), { w: 6000, h: 4000 }, turn)).toEqual({
      display: { w: 2000, h: 6000 },
      resolution: { w: 6000, h: 2000 },
    });
  },
);

it.each([
  ['what the camera has kept', 784, 784],
  ['the whole sensor', 1200, 800],
])('knows the size of a photo shot at 1:1 when its metadata name the size of %s', (_what, w, h) => {
  // Either size must lead to a sensor of 1200 x 800: 784 / (784 / 1200) = 1200 and 784 / 0.98 =
  // 800.
  const row = shotAt({ x: 208 / 1200, y: 0.01, w: 784 / 1200, h: 0.98 });
  const jpeg = { sourceOrientation: 1, displayWidth: 392, displayHeight: 392 };
  expect(editedSizes(row, { w, h }, jpeg)?.display).toEqual({ w: 784, h: 784 });
});
