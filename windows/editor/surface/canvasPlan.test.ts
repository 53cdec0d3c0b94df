/*
 * Checks the size of the planned canvas, its alignment with the display's pixels, and how far a
 * pan may go before a new plan is needed.
 */
import { expect, it } from 'vitest';
import { type CanvasView, canvasStyle, coversView, placePicture, planCanvas } from './canvasPlan.ts';

/**
 * The fitted picture takes up 1800 × 1200 display pixels. Full size is at a zoom of 9000 / 900 / 2
 * = 5.
 */
const FITTED: CanvasView = {
  shown: { width: 9000, height: 6000 },
  fit: { width: 900, height: 600 },
  area: { width: 900, height: 800 },
  pixelScale: 2,
  zoom: 1,
  center: { x: 0.5, y: 0.5 },
};

// At 100 % the width is 900 × 1.5 for the margins × 2 = 2700. At 200 % half as many source pixels
// fill the same area, and in a corner the picture's edge cuts the margin off.
it.each([
  ['fitted', {}, 16384, [1800, 1200]],
  ['a small source', { shown: { width: 300, height: 200 } }, 16384, [300, 200]],
  ['100 %', { zoom: 5 }, 16384, [2700, 2400]],
  ['200 %', { zoom: 10 }, 16384, [1350, 1200]],
  ['100 % in a corner', { zoom: 5, center: { x: 0.1, y: 0.1 } }, 16384, [2250, 1800]],
  ['a weak GPU', {}, 900, [900, 600]],
])('gives the canvas what the display shows: %s', (_case, values, maxSide, [width = 0, height = 0]) => {
  const view = { ...FITTED, ...values };
  const plan = planCanvas(view, maxSide);
  // A precision of -0.7 allows about 2.5 pixels of difference, which leaves room for rounding
  // outwards.
  expect(plan.size).toEqual({ width: expect.closeTo(width, -0.7), height: expect.closeTo(height, -0.7) });
  expect(coversView(plan, view)).toBe(true);
});

it.each([1, 1.25, 1.5, 2])(
  'lays pixel on pixel at full size where the display has a scale of %d',
  (pixelScale) => {
    const shown = { width: 3001, height: 2003 };
    const fit = { width: 792, height: (792 * 2003) / 3001 };
    const center = { x: 0.3137, y: 0.7211 };
    // With this zoom, 792 layout pixels become exactly 3001 display pixels.
    const view = { ...FITTED, shown, fit, pixelScale, center, zoom: 3001 / 792 / pixelScale };
    const plan = planCanvas(view, 16384);
    const [x = 0, y = 0, scaleX = 0, scaleY = 0] =
      canvasStyle(plan, view)
        .transform.match(/-?\d[\d.e-]*/g)
        ?.map(Number) ?? [];
    const corner = placePicture(view);
    // The zoom of the parent also scales the canvas's offset, so it is multiplied in before the
    // corner is added.
    for (const pixel of [corner.x + x * view.zoom, corner.y + y * view.zoom])
      expect(pixel * pixelScale).toBeCloseTo(Math.round(pixel * pixelScale), 6);
    expect([scaleX * view.zoom, scaleY * view.zoom]).toEqual([expect.closeTo(1, 9), expect.closeTo(1, 9)]);
  },
);

it('lasts for a short pan, but not for a long one', () => {
  const view = { ...FITTED, zoom: 5 };
  const plan = planCanvas(view, 16384);
  // The margin is 0.25 × 900 / (900 × 5) = 0.05 of the picture's width: a shift of 0.04 stays
  // within it, one of 0.06 doesn't.
  expect([0.54, 0.56].map((x) => coversView(plan, { ...view, center: { x, y: 0.5 } }))).toEqual([
    true,
    false,
  ]);
});
