/*
 * Checks the pure view functions with plain numbers, without a store or a page: zooming by click,
 * pan limits, the slider's range, snapping and the straightening angle.
 */
import { expect, it } from 'vitest';
import { zoomAnchorFromClientPoint } from '../../../common/edit/viewport.ts';
import {
  draggedRotation,
  FIT,
  pannedView,
  snapZoomPercent,
  toggledView,
  visiblePart,
  zoomSliderOf,
} from './zoom.ts';

const clickAt = (x: number, y: number) =>
  zoomAnchorFromClientPoint(x, y, { left: 0, top: 0, width: 600, height: 400 });
/**
 * At zoom 4 a quarter of each side shows, so the centre can lie between 0.125 and 0.875.
 */
const zoomed = { zoom: 4, center: { x: 0.5, y: 0.5 } };

// In the first case 100 / 25 gives zoom 4. The click lies at (1, 0.25), so the centre is 1 - 0.5 /
// 4 = 0.875 and 0.25 + 0.25 / 4 = 0.3125.
it.each([
  [
    'keeps the clicked point in place',
    FIT,
    25,
    clickAt(600, 100),
    { zoom: 4, center: { x: 0.875, y: 0.3125 } },
  ],
  ['does nothing beside the picture', FIT, 25, clickAt(700, 100), FIT],
  ['shows a small picture at its own size', FIT, 200, clickAt(700, 100), { ...FIT, zoom: 0.5 }],
  ['goes back to the fit from anywhere', zoomed, 25, null, FIT],
  ['takes nearly fitted for fitted', FIT, 99.5, clickAt(0, 0), FIT],
  ['stays while no size is known', FIT, null, clickAt(0, 0), FIT],
])('a click %s', (_name, view, fitPercent, clicked, expected) => {
  expect(toggledView(view, 100, fitPercent, clicked)).toEqual(expected);
});

it('pans no further than the edges', () => {
  expect(visiblePart(pannedView(zoomed, { x: 2, y: 0 }))).toEqual({ x: 0.75, y: 0, w: 0.25, h: 0.25 });
  expect(pannedView(zoomed, { x: 2, y: 0 }).center).toEqual({ x: 0.875, y: 0.125 });
  expect(pannedView(FIT, { x: 0, y: 0 })).toEqual(FIT);
});

it.each([
  [1, 52.4, { min: 52, max: 400, value: 52 }],
  [1, 150, { min: 100, max: 400, value: 150 }],
  [1, 520, { min: 100, max: 520, value: 520 }],
  [20, 25, { min: 25, max: 500, value: 500 }],
  [1, null, { min: 1, max: 400, value: 100 }],
])('has a slider for zoom %d of a fit of %s percent', (zoom, fitPercent, expected) => {
  expect(zoomSliderOf(zoom, fitPercent)).toEqual(expected);
});

// 53 is within 3 of 50, but that lies below a slider beginning at 52, so it stays.
it.each([
  [98, 20, 100],
  [47, 20, 50],
  [53, 52, 53],
  [104, 20, 104],
])('takes %d percent, on a slider that begins at %d, for %d', (percent, min, expected) => {
  expect(snapZoomPercent(percent, min)).toBe(expected);
});

// The first drag sweeps about 5.72 degrees, where subtracting two plain angles would jump by a
// full turn. The second sweeps -90 and is clamped.
it.each([
  ['smoothly across the left side', 1, { x: -100, y: 5 }, { x: -100, y: -5 }, 6.72],
  ['up to the end of the slider', 0, { x: 100, y: 0 }, { x: 0, y: -100 }, -45],
])('straightens %s', (_name, start, from, to, expected) => {
  expect(draggedRotation(start, from, to)).toBe(expected);
});
