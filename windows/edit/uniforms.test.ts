import { expect, test } from 'vitest';
import { DEFAULT_EDIT } from '../../common/edit/edit.ts';
import type { EditParams } from '../../common/edit/editParams.ts';
import type { SourceFacts } from './renderSource.ts';
import { fragmentShaderWith, VERT_SRC } from './shaders/shaderText.ts';
import { featuresOf, mapDehazeUniformValue, uniformsOf } from './uniforms.ts';

const source: SourceFacts = { width: 6000, height: 4000, encoding: 'srgb8', cameraMatch: null };

test.each<[Partial<EditParams>, string[]]>([
  [{}, []],
  [{ rotation: 3, transformV: 20, cropSize: 80, fixedKelvin: 5000 }, []],
  [{ exposure: Number.NaN, sharpness: -50 }, []],
  [{ exposure: 1 }, ['ADJUSTMENTS']],
  [{ blacks: -1 }, ['TONE', 'ADJUSTMENTS']],
  [{ dehaze: -0.2, tint: 4 }, ['DETAIL', 'COLOR', 'ADJUSTMENTS']],
])('stages whose sliders rest are not even in the program: %j', (params, stages) => {
  const drawing = { ...DEFAULT_EDIT, baseRotation90: 0, params: { ...DEFAULT_EDIT.params, ...params } };
  const values = uniformsOf(drawing, source, { encoding: 'srgb8', isSmoothed: false });
  expect(featuresOf(values, false)).toEqual(['IMAGE', ...stages]);
});

test('the shaders declare every input, so that no slider is without effect', () => {
  const drawing = { ...DEFAULT_EDIT, baseRotation90: 0 };
  const names = Object.keys(uniformsOf(drawing, source, { encoding: 'srgb8', isSmoothed: false }));
  const shaders = VERT_SRC + fragmentShaderWith([]);
  expect(names.filter((name) => !new RegExp(`^uniform .*\\b${name}\\b`, 'm').test(shaders))).toEqual([]);
});

test.each([
  [100, 0.40542],
  [150, 0.40542],
  [10, 0.07725],
  [-100, -0.23492],
  [Number.POSITIVE_INFINITY, 0],
])('dehaze %d has the strength %d', (slider, strength) => {
  expect(mapDehazeUniformValue(slider)).toBeCloseTo(strength, 5);
});
