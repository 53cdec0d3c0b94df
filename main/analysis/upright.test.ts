/*
 * Checks the tilt and perspective estimates at two levels. Drawn pictures go through the whole
 * detection, including the real vision helper, so those tests accept a range of values. Lines made
 * by hand go straight to the estimating functions, where exact slider values can be expected.
 */
import { expect, it, vi } from 'vitest';
import { drawHorizon, drawPicture, facadeOf } from '../../common/testing/drawnPictures.ts';
import { lineOf } from './lines.ts';
import { perspectiveFromLines, perspectiveTransformFromEstimate } from './perspectiveFromLines.ts';
import { rotationFromLines } from './rotationFromLines.ts';
import { detectRotation, detectUpright } from './upright.ts';

vi.spyOn(console, 'log').mockReturnValue();
vi.spyOn(console, 'warn').mockReturnValue();

function lineAt(degrees: number, length = 400, x1 = 0) {
  const radians = (degrees * Math.PI) / 180;
  return lineOf({ x1, y1: 0, x2: x1 + length * Math.cos(radians), y2: length * Math.sin(radians) });
}

// The picture without a size has 0 bytes, which matches 0 × 48 × 4, so only the check of its sides
// turns it down. The last one holds bytes for 341 rows but claims 400.
it.each([
  ['a grey picture', drawPicture(64, 48, () => 128)],
  ['no size', { rgba: new Uint8Array(0), width: 0, height: 48 }],
  ['too few bytes', { ...drawHorizon(512, 341, 5), height: 400 }],
])('finds nothing in %s', async (_what, picture) => {
  expect(await detectUpright(picture)).toEqual({ rotation: 0, transformH: 0, transformV: 0 });
});

it('finds the tilt of a horizon', async () => {
  const rotation = await detectRotation(drawHorizon(512, 341, -5));
  expect(rotation).toBeGreaterThanOrEqual(-5);
  expect(rotation).toBeLessThan(-3);
});

it('finds that walls converge upwards', async () => {
  const { transformH, transformV } = await detectUpright(drawPicture(512, 341, facadeOf(512)));
  expect(transformH).toBe(0);
  expect(transformV).toBeGreaterThan(15);
});

// In the median case the line of 700 outweighs the two of 100 together, so the offset is 2 and not
// the plain median of 10. Three lines give a confidence of 0.825, which damps it to 1.8.
it.each([
  ['damps the angle of a single line', [lineAt(2)], 1.5],
  ['trusts many lines in full', Array.from({ length: 6 }, () => lineAt(-86)), 4],
  ['goes by the median, weighted by length', [lineAt(2, 700), lineAt(10, 100), lineAt(11, 100)], 1.8],
  ['leaves a trace of a tilt alone', [lineAt(0.15)], 0],
  ['does not count diagonals', [lineAt(45)], 0],
])('%s', (_what, lines, rotation) => {
  expect(rotationFromLines(lines, 512)).toBe(rotation);
});

it('takes no perspective from two lines', () => {
  expect(perspectiveFromLines([lineAt(85, 400, 350), lineAt(95, 400, 160)], 0, 512).transformV).toBe(0);
});

// The last row repeats the first point with less confidence and expects no correction at all.
it.each([
  [-3000, 0.8, 19.1],
  [600, 1, -28],
  [-3000, 0.39, 0],
])('turns a vanishing point at %d with confidence %d into %d', (vp, confidence, slider) => {
  expect(perspectiveTransformFromEstimate({ vp, confidence, intersections: 8, spread: 0 }, 512, 'V')).toBe(
    slider,
  );
});
