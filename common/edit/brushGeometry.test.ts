/*
 * Checks the mapping between the shown picture and the source in both directions, together with
 * the brush radius and overlay size that follow from it. The cases lay single changes over one
 * plain edit, so that expected numbers can be worked out by hand. A seeded run then mixes crop,
 * turns, keystone and lens, and sends source points to the display and back.
 */
import { expect, it } from 'vitest';
import {
  type BrushCoordinateOptions,
  brushDisplayRadiusFromSourceRadius,
  brushSourceUvToDisplayUv,
  displayUvToBrushSourceUv,
  getBrushOverlayCanvasSize,
} from './brushGeometry.ts';
import { buildLensMaps, type LensCorrectionProfile, NO_LENS_CORRECTIONS } from './lens/profile.ts';

/**
 * The display is a quarter of the source in both directions, so 24 source pixels are shown as 6
 * unless a case changes the scale.
 */
const PLAIN: BrushCoordinateOptions = {
  sourceW: 6000,
  sourceH: 4000,
  displayW: 1500,
  displayH: 1000,
  cropRect: { x: 0, y: 0, w: 1, h: 1 },
  baseRotation90: 0,
  effectiveBaseRotation90: 0,
  rotationDeg: 0,
  autoCropEnabled: true,
  transformH: 0,
  transformV: 0,
  lensfunProfile: null,
};
const MIDDLE = { x: 0.25, y: 0.25, w: 0.5, h: 0.5 };
/**
 * Both fields have to change together for a real turn. With `baseRotation90` alone, width and
 * height are exchanged but nothing turns: the corner's u becomes 0.5 − 0.5 · 4000 / 6000 = 1/6.
 */
const TURNED = { baseRotation90: 1, effectiveBaseRotation90: 1 };

/** Scales each point's distance from the middle. */
function lensOf(scaleAt: (squaredRadius: number) => number, flag = 7): LensCorrectionProfile {
  const maps = buildLensMaps(33, (u, v) => {
    const scale = scaleAt((u - 0.5) ** 2 + (v - 0.5) ** 2);
    // The last two values of `mapA` say where green is read. At scale 0.8 the corner 0 reads 0.5 −
    // 0.5 · 0.8 = 0.1; with the flag 1 the map is ignored and the corner stays at 0.
    return { mapA: [0, 0, 0.5 + (u - 0.5) * scale, 0.5 + (v - 0.5) * scale], mapB: [0, 0, 1, flag] };
  });
  return { candidateKey: 'lens', candidateLabel: 'Lens', availableCorrections: NO_LENS_CORRECTIONS, ...maps };
}

it.each<[string, Partial<BrushCoordinateOptions>, number, number]>([
  ['nothing', {}, 0, 0],
  ['a crop', { cropRect: MIDDLE }, 0.25, 0.25],
  ['a quarter turn', TURNED, 0, 1],
  ['a quarter turn that is not applied', { baseRotation90: 1 }, 1 / 6, -0.25],
  ['a lens', { lensfunProfile: lensOf(() => 0.8) }, 0.1, 0.1],
  ['a lens map that is not valid', { lensfunProfile: lensOf(() => 0.8, 1) }, 0, 0],
])('finds the source of the top left corner under %s', (_what, options, u, v) => {
  expect(displayUvToBrushSourceUv(0, 0, { ...PLAIN, ...options })).toEqual({
    u: expect.closeTo(u, 6),
    v: expect.closeTo(v, 6),
  });
});

it('comes back within half a pixel, whatever the edit', () => {
  // Even in the corner, where the squared radius is 0.5, the scale is 0.9, so the map reaches from
  // about 0.05 to 0.95 and covers the points drawn below.
  const lensfunProfile = lensOf((squaredRadius) => 1 - 0.2 * squaredRadius);
  // A fixed seed gives the same edits on each run, so a failure can be repeated. An added or moved
  // call of `between` changes the values after it.
  let seed = 1;
  const between = (from: number, to: number) => {
    seed = (seed * 48271) % 2147483647;
    return from + ((to - from) * seed) / 2147483647;
  };
  for (let turns = 0; turns < 200; turns++) {
    const options = {
      ...PLAIN,
      cropRect: { x: between(0, 0.4), y: between(0, 0.4), w: between(0.2, 0.6), h: between(0.2, 0.6) },
      baseRotation90: turns,
      effectiveBaseRotation90: turns,
      rotationDeg: between(-45, 45),
      autoCropEnabled: turns % 3 > 0,
      transformH: between(-100, 100),
      transformV: between(-100, 100),
      lensfunProfile,
    };
    const [u, v] = [between(0.1, 0.9), between(0.1, 0.9)];
    const shown = brushSourceUvToDisplayUv(u, v, options) ?? expect.unreachable();
    const back = displayUvToBrushSourceUv(shown.u, shown.v, options) ?? expect.unreachable();
    // The inverse lens search stops within 0.5 / 6000 of the target, which is half a pixel along
    // the width. The extra 0.001 leaves room for rounding.
    expect(Math.hypot((back.u - u) * 6000, (back.v - v) * 4000)).toBeLessThanOrEqual(0.501);
  }
});

it('has no place for a point that the lens correction cuts off, nor in a picture without size', () => {
  // This lens reads only from 0.1 to 0.9, so no position leads to the source's corner and the
  // search runs out of steps.
  expect(brushSourceUvToDisplayUv(0, 0, { ...PLAIN, lensfunProfile: lensOf(() => 0.8) })).toBeNull();
  expect(displayUvToBrushSourceUv(0, 0, { ...PLAIN, sourceW: 0 })).toBeNull();
});

// At the right edge the probe steps inwards, as 8 more pixels would leave the source. Where the
// lens does not reach, the scale without a lens counts: 24 · 0.25 = 6. The smallest brush would
// come to 0.5 and is raised to 1.
it.each<[string, Partial<BrushCoordinateOptions>, number, number, number]>([
  ['a smaller display', {}, 24, 3000, 6],
  ['a crop', { cropRect: MIDDLE }, 24, 3000, 12],
  ['the right edge', {}, 24, 6000, 6],
  ['a lens', { lensfunProfile: lensOf(() => 0.5) }, 24, 3000, 12],
  ['a lens that does not reach the point', { lensfunProfile: lensOf(() => 0.5) }, 24, 0, 6],
  ['the smallest brush', {}, 2, 3000, 1],
])('scales the radius for %s', (_what, options, radius, sourceX, shown) => {
  expect(brushDisplayRadiusFromSourceRadius(radius, { ...PLAIN, ...options }, sourceX)).toBeCloseTo(shown, 3);
});

it('sizes the overlay like the turned crop', () => {
  // Turned, 600 × 400 becomes 400 × 600, and the crop takes 0.5 of that width and 0.25 of that
  // height.
  expect(getBrushOverlayCanvasSize(600, 400, 1, { x: 0, y: 0, w: 0.5, h: 0.25 })).toEqual({ w: 200, h: 150 });
});
