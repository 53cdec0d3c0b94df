import { expect, it } from 'vitest';
import { COPY_PARAMETER_KEYS, type CopyParameterKey } from '../../../common/edit/clipboard.ts';
import { type Edit, editOfRecords } from '../../../common/edit/edit.ts';
import { clipboardOf, copyValueText, withPasted } from './editClipboard.ts';

const bent = [40, 80, 128, 175, 220];
const cropRect = { x: 0.1, y: 0.1, w: 0.5, h: 0.5 };
const size = { w: 4000, h: 6000 };
const source = editOfRecords(
  { exposure: 1, contrast: 20.6, temperature: 30, rotation: 2, cropSize: 50, transformH: 5 },
  {
    cropRect,
    autoCropEnabled: false,
    baseRotation90: 1,
    toneCurveEnabled: true,
    toneCurveChannels: { red: bent },
  },
);
const target = editOfRecords({ contrast: -10, tint: 7 }, null);
const withParams = (params: object, more?: Partial<Edit>) => ({
  ...target,
  params: { ...target.params, ...params },
  ...more,
});

it.each<[CopyParameterKey, string, boolean, Edit]>([
  ['exposure', 'a.jpg', false, withParams({ exposure: 1 })],
  ['transformH', 'a.jpg', false, withParams({ transformH: 5 }, { autoCropEnabled: false })],
  [
    'cropSize',
    'a.jpg',
    false,
    withParams(
      { cropSize: 50 },
      { cropRect, autoCropEnabled: false, cropOrientation: 'landscape', baseRotationDelta90: 1 },
    ),
  ],
  [
    'toneCurve',
    'a.nef',
    false,
    withParams({}, { toneCurveEnabled: true, toneCurveChannels: source.toneCurveChannels }),
  ],
  ['toneCurve', 'a.nef', true, target],
  ['fixedKelvin', 'a.jpg', false, withParams({ fixedKelvin: 5200, tint: 0 })],
  [
    'fixedKelvin',
    'a.NEF',
    false,
    withParams({ fixedKelvin: 5200, tint: 0 }, { engine: 'nikon-sdk', enginePinned: true }),
  ],
])('pastes %s onto %s (HLG: %s) and nothing else', (key, sourcePath, isNikonHlg, expected) => {
  const clip = clipboardOf(source, size, [key], 5200);
  expect(withPasted(target, clip, { sourcePath, isNikonHlg })).toEqual(expected);
});

it('words the values of the dialog', () => {
  const texts = Object.fromEntries(COPY_PARAMETER_KEYS.map((key) => [key, copyValueText(key, source)]));
  expect(texts).toMatchObject({
    exposure: '+1.00',
    contrast: '21',
    rotation: '92.0°',
    fixedKelvin: '',
    toneCurve: 'On R',
  });
});
