/*
 * Runs `applyGeometryAutoState` over a table of mode changes: the sliders before, the current and
 * the next automatic state, and the sliders after. The exposure of 1 has to come through
 * untouched.
 */
import { expect, it } from 'vitest';
import { DEFAULT_PARAMS } from '../editParams.ts';
import { applyGeometryAutoState, GEOMETRY_AUTO_OFF, type GeometryAuto } from './autoGeometry.ts';

/**
 * Numbers left out are 0, so [2] is a rotation without keystone.
 */
const valuesOf = ([rotation = 0, transformH = 0, transformV = 0]: number[]) => ({
  rotation,
  transformH,
  transformV,
});
const level = (rotation: number): GeometryAuto => ({ mode: 'tilt', values: valuesOf([rotation]) });
const upright: GeometryAuto = { mode: 'all', values: valuesOf([1.2, 5, -20]) };

// Switching Upright off subtracts its share: 45 - 1.2 is 43.8, and 100 - (-20) is 120, held at
// 100.
it.each([
  ['Level replaces an angle set by hand, and no keystone', [7, 3, 0], GEOMETRY_AUTO_OFF, level(2), [2, 3, 0]],
  ['a second detection replaces the first', [2], level(2), level(-1), [-1]],
  ['Off leaves what was added by hand', [3.3], level(2.1), GEOMETRY_AUTO_OFF, [1.2]],
  ['Off stays within the sliders', [45, 5, 100], upright, GEOMETRY_AUTO_OFF, [43.8, 0, 100]],
  ['Level after Upright keeps only the added keystone', [1.2, 5, -15], upright, level(2), [2, 0, 5]],
])('%s', (_what, before, current, next, after) => {
  const params = { ...DEFAULT_PARAMS, exposure: 1 };
  expect(applyGeometryAutoState({ ...params, ...valuesOf(before) }, current, next)).toEqual({
    ...params,
    ...valuesOf(after),
  });
});
