import { expect, test } from 'vitest';
import { drawingOfSavedEdit, drawnCropOf, type OutputSizeOptions, outputSizeOf } from './drawing.ts';

const source = { width: 6000, height: 4000 };
const half = { cropRect: { x: 0, y: 0, w: 0.5, h: 1 } };

test.each<[string, object, object | null, OutputSizeOptions, string]>([
  ['a thumbnail', {}, null, { maxSize: 640 }, '640 x 427'],
  ['a crop, never enlarged', {}, half, { maxSize: 9000 }, '3000 x 4000'],
  ['a crop of the turned frame', {}, { ...half, baseRotationDelta90: 3 }, {}, '2000 x 6000'],
  ['rotation with auto crop', { rotation: 10 }, { autoCropEnabled: true }, {}, '4818 x 3212'],
  ['rotation in a record that is silent on auto crop', { rotation: 10 }, half, {}, '3000 x 4000'],
  ['one forced side', {}, null, { maxSize: 600, forcedOutputSize: { width: 100 } }, '100 x 400'],
])('the size of %s', (_, params, cropState, options, expected) => {
  const row = { paramsJson: JSON.stringify(params), cropJson: cropState && JSON.stringify(cropState) };
  const drawing = drawingOfSavedEdit(row) ?? expect.unreachable();
  const { width, height } = outputSizeOf(drawing, source, options);
  expect(`${width} x ${height}`).toBe(expected);
});

test.each([
  ['on whole pixels', { x: 0.1003, y: 0.2507, w: 0.4999, h: 0.7493 }, 0, [602, 1003, 2999, 2997]],
  [
    'where it is, when straightening blends pixels anyway',
    { x: 0.1001, y: 0, w: 0.5, h: 1 },
    2,
    [600.6, 0, 3000, 4000],
  ],
])('a crop is drawn %s', (_where, cropRect, rotation, expected) => {
  const cropJson = JSON.stringify({ cropRect });
  const drawing = drawingOfSavedEdit({ paramsJson: JSON.stringify({ rotation }), cropJson });
  const { x, y, w, h } = drawnCropOf(drawing ?? expect.unreachable(), source);
  const pixels = [x * source.width, y * source.height, w * source.width, h * source.height];
  for (const [index, pixel] of pixels.entries()) expect(pixel).toBeCloseTo(expected[index] ?? 0, 6);
});

test('sliders that are no JSON are not drawn', () => {
  expect(drawingOfSavedEdit({ paramsJson: '{"exposure":', cropJson: null })).toBeNull();
});
