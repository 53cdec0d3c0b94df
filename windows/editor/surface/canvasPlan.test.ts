import { expect, it } from 'vitest';
import { type CanvasView, coversView, planCanvas } from './canvasPlan.ts';

const FITTED: CanvasView = {
  shown: { width: 9000, height: 6000 },
  fit: { width: 900, height: 600 },
  area: { width: 900, height: 800 },
  pixelScale: 2,
  zoom: 1,
  center: { x: 0.5, y: 0.5 },
};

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
  expect(plan.size).toEqual({ width: expect.closeTo(width, -0.7), height: expect.closeTo(height, -0.7) });
  expect(coversView(plan, view)).toBe(true);
});

it('lasts for a short pan, but not for a long one', () => {
  const view = { ...FITTED, zoom: 5 };
  const plan = planCanvas(view, 16384);
  expect([0.54, 0.56].map((x) => coversView(plan, { ...view, center: { x, y: 0.5 } }))).toEqual([
    true,
    false,
  ]);
});
