/*
 * Checks `dragCrop` by its results: the frame and the crop size after a single drag. A table runs
 * every case from the same starting frame, with and without a fixed ratio. A separate test takes
 * its ratio from `frameRatioOf`, to show that the two agree on real pixel sizes.
 */
import { mapValues, round } from 'es-toolkit';
import { expect, it } from 'vitest';
import { frameRatioOf } from '../../../common/edit/crop.ts';
import { DEFAULT_EDIT } from '../../../common/edit/edit.ts';
import { type CropGrip, dragCrop } from './cropDrag.ts';

/**
 * Its far edges are at 0.6, which leaves 0.4 of room there and 0.2 before it.
 */
const START = { x: 0.2, y: 0.2, w: 0.4, h: 0.4 };

// After the name come the grip, the movement, the ratio, the expected x, y, w and h, and the crop
// size. In the last row the height could grow to 0.8, but ratio 2 then needs a width of 1.6; it
// stops at 1, so the height is 0.5.
it.each<[string, CropGrip, [number, number], number | null, number[], number | undefined]>([
  ['moves up to the edges', 'move', [0.9, -0.9], 1, [0.6, 0, 0.4, 0.4], undefined],
  ['follows a free corner', 'se', [0.1, 0.2], null, [0.2, 0.2, 0.5, 0.6], 60],
  ['flips a corner past its opposite', 'nw', [0.6, 0.7], null, [0.6, 0.6, 0.2, 0.3], 30],
  ['never gets too small', 'se', [-0.39, -0.41], null, [0.2, 0.15, 0.05, 0.05], 5],
  ['keeps the shape at a corner', 'ne', [0.3, -0.1], 1, [0.2, 0.1, 0.5, 0.5], 50],
  ['keeps the shape when it is smallest', 'se', [-0.39, -0.39], 2, [0.2, 0.2, 0.1, 0.05], 10],
  ['sets the size at a free edge', 'e', [0.3, 0.3], null, [0.2, 0.2, 0.7, 0.4], 70],
  ['does not flip an edge', 'w', [0.7, 0], null, [0.55, 0.2, 0.05, 0.4], 40],
  ['grows to both sides of an edge', 's', [0, 0.2], 1, [0.1, 0.2, 0.6, 0.6], 60],
  ['stops where the shape still fits', 's', [0, 0.9], 2, [0, 0.2, 1, 0.5], 100],
])('%s', (_name, grip, [x, y], ratio, [left, top, w, h], cropSize) => {
  const dragged = dragCrop(START, grip, { x, y }, ratio);
  // Rounded because sums of such fractions are not exact in floating point.
  expect(mapValues(dragged.cropRect, (value) => round(value, 6))).toEqual({ x: left, y: top, w, h });
  expect(dragged.cropSize).toBe(cropSize);
});

it('keeps 16:9 on a 3:2 picture when the lower edge is pulled all the way down', () => {
  // The ratio is one of fractions, not pixels: 16:9 over 3:2 is 32/27. At full width the height is
  // therefore 27/32, which the frame has from the start, so the pull can't enlarge it.
  const ratio = frameRatioOf({ ...DEFAULT_EDIT, cropPreset: '16:9' }, { w: 6000, h: 4000 });
  const { cropRect, cropSize } = dragCrop({ x: 0, y: 0, w: 1, h: 27 / 32 }, 's', { x: 0, y: 1 }, ratio);
  expect((cropRect.w * 6000) / (cropRect.h * 4000)).toBeCloseTo(16 / 9);
  expect(cropSize).toBe(100);
});
