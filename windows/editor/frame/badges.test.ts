import { expect, it } from 'vitest';
import { editOfRecords } from '../../../common/edit/edit.ts';
import { editedCountOf, showsOverflow, sizeTextsOf } from './badges.ts';

it.each([
  [{}, {}, ['24.0 MP', 'Crop 4000 × 6000', '']],
  [{}, { cropRect: { x: 0, y: 0, w: 0.5, h: 1 } }, ['12.0 MP', 'Crop 2000 × 6000', 'RAW 4000 × 6000']],
  [{ rotation: 10 }, {}, ['15.5 MP', 'Crop 3212 × 4818', 'RAW 4000 × 6000']],
  [{ rotation: 10 }, { autoCropEnabled: false }, ['24.0 MP', 'Crop 4000 × 6000', '']],
])('tells the size of %j with %j', (params, cropState, expected) => {
  expect(
    Object.values(sizeTextsOf(editOfRecords(params, cropState), { w: 4000, h: 6000 }, '/a.arw')),
  ).toEqual(expected);
});

it('counts neither curve nor keystone where the HLG mode leaves them out', () => {
  const edit = editOfRecords(
    { transformV: 5, rotation: 0.005, fixedKelvin: 5000 },
    { toneCurveEnabled: true, autoCropEnabled: false },
  );
  expect([editedCountOf(edit, false), showsOverflow(edit, false)]).toEqual([3, true]);
  expect([editedCountOf(edit, true), showsOverflow(edit, true)]).toEqual([2, false]);
});

it("doesn't count the camera's own crop", () => {
  const cropRect = { x: 0.125, y: 0, w: 0.75, h: 1 };
  expect(
    editedCountOf(editOfRecords({ cropSize: 87.5 }, { cropRect, sourceCropRect: cropRect }), false),
  ).toBe(0);
});
