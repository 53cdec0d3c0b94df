/*
 * Checks the arithmetic behind straightening, keystone, crops and the zoomed view, mostly as
 * tables of input and expected numbers. Crops are fractions of the frame from 0 to 1, whereas
 * keystone matrices act on points measured from its middle. The later tests turn pointer positions
 * and display sizes into view centres and canvas pixels.
 */
import { expect, it } from 'vitest';
import {
  type CropAspect,
  cropRectForAspectAndSize,
  DEFAULT_CROP,
  normalizeCropRect,
  rotateCropRectForQuarterTurn,
} from './crop.ts';
import { DEFAULT_EDIT, editOfRecords } from './edit.ts';
import { buildPerspectiveMatrix, inscribedScaleForRotation } from './geometry.ts';
import { applyHomography, invertMat2 } from './matrix.ts';
import {
  clampNormalizedCenterForZoom,
  normalizedCenterFromZoomAnchor,
  resolveCssToPhysicalPixelScale,
  resolvePreviewBackingSize,
  zoomAnchorFromClientPoint,
} from './viewport.ts';

/**
 * The tolerance is needed because the keystone matrix is a Float32Array, which can't hold 0.95
 * exactly.
 */
const near = (numbers: number[]) => numbers.map((number) => expect.closeTo(number, 6));
const rect = (x: number, y: number, w: number, h: number) => ({ x, y, w, h });

// At 10 degrees the height sets the limit: 4000 / (6000 * 0.1736 + 4000 * 0.9848) = 0.803. The
// sign of the angle doesn't matter, and an empty frame gives 1 instead of a division by zero.
it.each([
  [10, 6000, 4000, true, 0.8030322],
  [-10, 4000, 6000, true, 0.8030322],
  [45, 6000, 4000, false, 1],
  [45, 0, 4000, true, 1],
])('straightening by %d° leaves of %d x %d (auto crop: %s) %d', (degrees, width, height, autoCrop, scale) => {
  expect(inscribedScaleForRotation(degrees, width, height, autoCrop)).toBeCloseTo(scale, 6);
});

// With both sliders at 1, the corner at -0.5, -0.5 is divided by 1 - 0.1 - 0.1 = 0.8 and lands at
// 0.625. The scale is therefore 0.5 / 0.625 = 0.8, which also turns the 0.2 terms into 0.16.
it.each([
  [0.5, 0, true, [0.95, 0, 0.095, 0, 0.95, 0, 0, 0, 1]],
  [1, 1, true, [0.8, 0, 0.16, 0, 0.8, 0.16, 0, 0, 1]],
  [1, 0, false, [1, 0, 0.2, 0, 1, 0, 0, 0, 1]],
  [0, 0, true, [1, 0, 0, 0, 1, 0, 0, 0, 1]],
])('builds the keystone %d, %d (auto crop: %s)', (horizontal, vertical, autoCrop, matrix) => {
  expect([...buildPerspectiveMatrix(horizontal, vertical, autoCrop)]).toEqual(near(matrix));
});

it('has no answer where a matrix has none', () => {
  expect(invertMat2(1, 2, 2, 4)).toBeNull();
  expect(invertMat2(1, 2, 3, 4)).toEqual([-2, 1, 1.5, -0.5]);
  // The divisor is 1 * -1 + 1 = 0, so the point has no image.
  expect(applyHomography([1, 0, 1, 0, 1, 0, 0, 0, 1], -1, 0)).toBeNull();
});

// baseRotationDelta90 wins over baseRotation90, which counts only where the first is null.
it.each([
  [null, 0],
  [{ baseRotationDelta90: 1, baseRotation90: 3 }, 1],
  [{ baseRotationDelta90: -1 }, 3],
  [{ baseRotationDelta90: null, baseRotation90: 3 }, 3],
])('turns %j %d times', (cropState, turns) => {
  expect(editOfRecords(null, cropState).baseRotationDelta90).toBe(turns);
});

// One clockwise turn puts the new x at 1 - 0.2 - 0.4 = 0.4 and the new y at the old x, and swaps
// width and height.
it.each([
  [1, [0.4, 0.1, 0.4, 0.3]],
  [2, [0.6, 0.4, 0.3, 0.4]],
  [-1, [0.2, 0.6, 0.4, 0.3]],
])('turns a crop %d times with its picture', (turns, turned) => {
  expect(Object.values(rotateCropRectForQuarterTurn(rect(0.1, 0.2, 0.3, 0.4), turns))).toEqual(near(turned));
});

it.each([
  [rect(0.75, 0, 0.5, 1), rect(0.75, 0, 0.25, 1)],
  [rect(-0.5, 0, 2, 1), DEFAULT_CROP],
  [rect(1, 0, 0.5, 1), null],
  [rect(0, 0, 1, -1), null],
  [{ ...DEFAULT_CROP, x: '0' }, null],
])('reads the crop %j as %j', (stored, crop) => {
  expect(normalizeCropRect(stored)).toEqual(crop);
});

// The crop keeps its middle at 0.9 until it would pass the right edge, then moves left. A square
// at full size is 4000 / 6000 = 2/3 wide, so x becomes 1/3. Size 0 still leaves 1 percent of the
// old shape, 0.002 by 0.01.
it.each<[Partial<CropAspect>, number, number, number[]]>([
  [{ cropPreset: '1:1' }, 0, 100, [1 / 3, 0, 2 / 3, 1]],
  [{ cropPreset: '1:1' }, 1, 100, [0, 1 / 6, 1, 2 / 3]],
  [{ cropPreset: '1:1' }, 0, 50, [0.9 - 1 / 3 + 0.1, 0.25, 1 / 3, 0.5]],
  [{ cropPreset: 'orig' }, 1, 100, [0, 0, 1, 1]],
  [{ cropPreset: '4:3', cropOrientation: 'portrait' }, 0, 100, [0.5, 0, 0.5, 1]],
  [{ cropCustomEnabled: true, cropCustomW: 3, cropCustomH: 4 }, 0, 100, [0.5, 0, 0.5, 1]],
  [{ cropPreset: 'free' }, 0, 0, [0.899, 0.495, 0.002, 0.01]],
])('fits %j after %d turns at %d percent near the right edge', (aspect, turns, size, fitted) => {
  const crop = cropRectForAspectAndSize(
    rect(0.8, 0, 0.2, 1),
    size,
    { ...DEFAULT_EDIT, ...aspect },
    { w: 6000, h: 4000 },
    turns,
  );
  expect(Object.values(crop)).toEqual(near(fitted));
});

it('keeps the clicked point under the pointer, and the view inside the picture', () => {
  const picture = { left: 100, top: 0, width: 900, height: 600 };
  const anchor = zoomAnchorFromClientPoint(100, 450, picture);
  // At zoom 2 the view spans half the picture. A pointer on the left edge puts the middle at 0.25;
  // vertically it is 0.75 - 0.25 / 2 = 0.625.
  expect(anchor && normalizedCenterFromZoomAnchor(anchor, { fitW: 900, fitH: 600, zoom: 2 })).toEqual({
    x: 0.25,
    y: 0.625,
  });
  expect(zoomAnchorFromClientPoint(99, 450, picture)).toBeNull();
  expect(clampNormalizedCenterForZoom({ x: 0.1, y: 0.9 }, { zoom: 2 })).toEqual({ x: 0.25, y: 0.75 });
  // A zoom this close to 1 counts as no zoom, so the middle is exactly 0.5 and not 0.4995.
  expect(clampNormalizedCenterForZoom({ x: 0.1, y: 0.9 }, { zoom: 1.001 })).toEqual({ x: 0.5, y: 0.5 });
});

// The canvas never exceeds the source or the given maximum: 900 * 2 * 4 = 7200 is cut to 4096, and
// the height follows in proportion. A scale that isn't a number counts as 1.
it.each([
  [{}, 1800, 1200],
  [{ zoom: 4, maxWidth: 4096, maxHeight: 4096 }, 4096, 2731],
  [{ sourceWidth: 600, sourceHeight: 400 }, 600, 400],
  [{ cssToPhysicalScale: Number.NaN }, 900, 600],
])('sizes the canvas for %j', (request, width, height) => {
  const usual = {
    sourceWidth: 6000,
    sourceHeight: 4000,
    fitCssWidth: 900,
    fitCssHeight: 600,
    cssToPhysicalScale: 2,
    zoom: 1,
  };
  expect(resolvePreviewBackingSize({ ...usual, ...request })).toEqual({ width, height });
});

// A ratio as near to 1 as 1.04 isn't taken as the scale; the second argument, 1.5, is used
// instead.
it.each([
  [2, 2],
  [1.04, 1.5],
])('takes a display ratio of %d as %d', (ratio, scale) => {
  const display = {
    size: { width: 1440 * ratio, height: 900 * ratio },
    bounds: { width: 1440, height: 900 },
  };
  expect(resolveCssToPhysicalPixelScale(display, 1.5)).toBe(scale);
});
