/*
 * Checks the crop arithmetic without a page: each function gets its rectangle in fractions of the
 * frame, and most also get the frame's pixel size. The cases cover dragging, fitting a ratio,
 * turning, and the way of a stored crop through `cropOf` and back out through `outgoingCropState`.
 * They share no state.
 */
import { mapValues, round } from 'es-toolkit';
import { expect, it } from 'vitest';
import { type CropHandle, type CropRect, DEFAULT_CROP } from '../../common/edit/crop.ts';
import {
  cropOf,
  cropSizeOf,
  DEFAULT_PHONE_CROP,
  fitted,
  orientationOf,
  outgoingCropState,
  turned,
  withPreset,
} from './cropRecord.ts';
import { resizeCropRectFromDrag } from './resizeCrop.ts';

const rect = (x: number, y: number, w: number, h: number) => ({ x, y, w, h });
/**
 * Adding 0 turns -0 into 0, which `toEqual` would otherwise tell apart.
 */
const rounded = (given: CropRect) => mapValues(given, (value) => round(value, 4) + 0);
const [LYING, STANDING] = [
  { w: 600, h: 400 },
  { w: 400, h: 600 },
];

// The start spans 0.2 to 0.6 across and 0.3 to 0.7 down. In the last case the middle lies at 0.4,
// so the width can reach 0.8, and the ratio 2 then holds the height at 0.4.
it.each<[string, CropHandle, number, number, number | null, CropRect]>([
  ['an edge past the other', 'w', 0.9, 0, null, rect(0.55, 0.3, 0.05, 0.4)],
  ['an edge out of the frame', 'n', 0, -0.9, null, rect(0.2, 0, 0.4, 0.7)],
  ['a free corner', 'ne', 0.1, 0.1, null, rect(0.2, 0.4, 0.5, 0.3)],
  ['a corner past its anchor', 'nw', 0.9, 0.9, null, rect(0.55, 0.65, 0.05, 0.05)],
  ['a square corner out of the frame', 'se', 0.9, 0.9, 1, rect(0.2, 0.3, 0.7, 0.7)],
  ['a square edge, which grows around the middle', 's', 0, 0.2, 1, rect(0.1, 0.3, 0.6, 0.6)],
  ['a wide edge, until a side meets the frame', 's', 0, 0.3, 2, rect(0, 0.3, 0.8, 0.4)],
])('drags %s', (_what, handle, x, y, ratio, expected) => {
  expect(rounded(resizeCropRectFromDrag(rect(0.2, 0.3, 0.4, 0.4), handle, { x, y }, ratio))).toEqual(
    expected,
  );
});

it.each([
  [LYING, 127 / 89],
  [STANDING, 89 / 127],
])('gives a preset the direction of the frame %o', (frame, ratio) => {
  const crop = fitted(withPreset(DEFAULT_PHONE_CROP, 'L', frame), 80, frame);
  // The rectangle is in fractions, so its real ratio appears only after multiplying by the frame's
  // sides.
  expect((crop.cropRect.w * frame.w) / (crop.cropRect.h * frame.h)).toBeCloseTo(ratio);
  expect(cropSizeOf(crop, frame)).toBe(80);
});

it('takes a stored direction only with a crop that shows it', () => {
  expect(orientationOf(cropOf({ cropOrientation: 'landscape', cropRect: DEFAULT_CROP }), STANDING)).toBe(
    'portrait',
  );
  // In the standing frame this is 400 by about 266 pixels, a lying crop, so the stored direction
  // holds.
  const cropped = cropOf({ cropOrientation: 'landscape', cropRect: rect(0, 0.2, 1, 0.444) });
  expect(orientationOf(cropped, STANDING)).toBe('landscape');
});

it.each([
  [{ cropPreset: 'free', cropRect: rect(0.1, 0.2, 0.3, 0.4) }, rect(0.4, 0.1, 0.4, 0.3)],
  [{ cropOrientation: 'landscape', cropRect: rect(0, 0, 0.5, 0.5) }, rect(0.5, 0, 0.5, 0.5)],
  [{ cropPreset: '1:1' }, DEFAULT_CROP],
])('turns %j clockwise', (stored, expected) => {
  // The size 50 matters only in the second case: a free crop has no ratio to fit, and a full crop
  // stays full.
  expect(rounded(turned(cropOf(stored), 1, 50, STANDING).cropRect)).toEqual(expected);
});

it("shows a crop within the camera's own, and hands it back as it came", () => {
  const stored = {
    sourceCropRect: rect(0, 0.1, 1, 0.8),
    cropRect: rect(0.1, 0, 0.4, 0.5),
    baseRotationDelta90: 1,
  };
  const crop = cropOf(stored);
  // Turned once, the camera's crop spans 0.1 to 0.9 across and the full height, so the stored
  // width 0.4 is half of its 0.8.
  expect(rounded(crop.cropRect)).toEqual(rect(0, 0, 0.5, 0.5));
  const outgoing = outgoingCropState(crop, STANDING, 4, 3);
  expect({ ...outgoing, cropRect: rounded(outgoing.cropRect) }).toMatchObject({
    ...stored,
    baseRotation90: 0,
  });
});
