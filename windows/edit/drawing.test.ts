import { expect, test } from 'vitest';
import { drawingOfSavedEdit, type OutputSizeOptions, outputSizeOf } from './drawing.ts';
import type { RenderSource } from './renderSource.ts';

const source: RenderSource = {
  kind: 'nikon-raw16',
  width: 6000,
  height: 4000,
  pixelData: new Uint8Array(),
  isHLG: false,
};
const half = { cropRect: { x: 0, y: 0, w: 0.5, h: 1 } };

test.each<[string, object, object | null, orientation: number, OutputSizeOptions, string]>([
  ['a thumbnail', {}, null, 1, { maxSize: 640 }, '640 x 427'],
  ['a crop, never enlarged', {}, half, 1, { maxSize: 9000 }, '3000 x 4000'],
  ['the camera held upright', {}, null, 6, {}, '4000 x 6000'],
  ['a crop of the turned frame', {}, half, 8, {}, '2000 x 6000'],
  ['rotation with auto crop', { rotation: 10 }, { autoCropEnabled: true }, 1, {}, '4818 x 3212'],
  ['rotation in a record that is silent on auto crop', { rotation: 10 }, half, 1, {}, '3000 x 4000'],
  ['one forced side', {}, null, 1, { maxSize: 600, forcedOutputSize: { width: 100 } }, '100 x 400'],
])('the size of %s', (_, params, cropState, orientation, options, expected) => {
  const row = { paramsJson: JSON.stringify(params), cropJson: cropState && JSON.stringify(cropState) };
  const drawing = drawingOfSavedEdit(row, source, orientation) ?? expect.unreachable();
  const { width, height } = outputSizeOf(drawing, source, options);
  expect(`${width} x ${height}`).toBe(expected);
});

test('sliders that are no JSON are not drawn', () => {
  expect(drawingOfSavedEdit({ paramsJson: '{"exposure":', cropJson: null }, source)).toBeNull();
});
