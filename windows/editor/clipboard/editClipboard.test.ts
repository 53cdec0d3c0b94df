/*
 * Checks what a copied setting does to another edit: which fields it changes, where the crop ends
 * up and how the quarter turns affect the keystone. An edit goes through `clipboardOf` and then
 * `withPasted`, as for the open still. The crop and keystone tests also paste into a stored row
 * with `buildPersistedEditPayloadFromClipboard` and expect the same result, so the two ways of
 * pasting have to be changed together. One more test covers the texts of the copy dialog. The
 * tests share the edits `source` and `target`, and the named crops and sizes.
 */
import { mapValues } from 'es-toolkit';
import { expect, it } from 'vitest';
import type { UnknownRecord } from '../../../common/base/json.ts';
import {
  buildPersistedEditPayloadFromClipboard,
  COPY_PARAMETER_KEYS,
  type CopyParameterKey,
  createClipboardFromRow,
} from '../../../common/edit/clipboard.ts';
import type { CropRect } from '../../../common/edit/crop.ts';
import { type Edit, editOfRecords, editOfRow } from '../../../common/edit/edit.ts';
import { createPayload } from '../../../common/edit/storedEdit.ts';
import type { PixelSize } from '../../../common/metadata/pixelSize.ts';
import { clipboardOf, copyValueText, withPasted } from './editClipboard.ts';

const bent = [40, 80, 128, 175, 220];
const cropRect = { x: 0.1, y: 0.1, w: 0.5, h: 0.5 };
const size = { w: 4000, h: 6000 };
/**
 * Nearly each setting here differs from `target`, so a setting that is pasted by mistake shows up.
 * The picture is upright, 4000 by 6000, with one quarter turn, which is why 'landscape' is
 * expected where the crop is pasted.
 */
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
/**
 * Builds the expected edit from `target` itself, so `toEqual` also fails when a setting that
 * wasn't copied has changed.
 */
const withParams = (params: object, more?: Partial<Edit>) => ({
  ...target,
  params: { ...target.params, ...params },
  ...more,
});

// The transformH row expects `autoCropEnabled` but neither the crop nor the quarter turn, although
// `clipboardOf` puts the whole geometry into the clip. The fixedKelvin rows expect tint 0 in place
// of the target's 7, and a change of engine only for the NEF, whatever the case of its extension.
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
])('pastes %s onto %s (HLG: %s) and nothing else', (key, sourcePath, isHlg, expected) => {
  const clip = clipboardOf(source, size, [key], 5200);
  // A size of 0 by 0 stands for a picture whose size isn't known; `withPasted` then places the
  // crop without one.
  expect(withPasted(target, clip, { sourcePath, isHlg, size: { w: 0, h: 0 } })).toEqual(expected);
});

const FULL = { x: 0, y: 0, w: 1, h: 1 };
const WIDE = { x: 0, y: 0.125, w: 1, h: 0.75 };
const DX = { x: 0.1, y: 0.2, w: 0.6, h: 0.6 };
/**
 * As fractions it doesn't look square, but on 6000 by 4000 it is 3000 by 3000 pixels. On the
 * portrait picture the same square needs the fractions 0.75 by 0.5.
 */
const SQUARE = { x: 0.25, y: 0.125, w: 0.5, h: 0.75 };
const landscape = { w: 6000, h: 4000 };
const portrait = { w: 4000, h: 6000 };

// The columns are the copied crop, the size of the target, the target's own camera crop and the
// crop expected after pasting.
it.each<[string, UnknownRecord, PixelSize, CropRect | null, CropRect]>([
  ["the camera's crop", { cropRect: DX, sourceCropRect: DX }, landscape, null, FULL],
  ["the camera's crop", { cropRect: DX, sourceCropRect: DX }, landscape, WIDE, WIDE],
  ['a whole picture', { cropRect: FULL }, landscape, DX, DX],
  ['a whole picture', { cropRect: FULL }, portrait, null, FULL],
  ["a crop in the picture's shape", { cropRect: DX }, portrait, null, DX],
  [
    'a square',
    { cropRect: SQUARE, cropPreset: '1:1' },
    portrait,
    null,
    { x: 0.125, y: 0.25, w: 0.75, h: 0.5 },
  ],
  ['a square', { cropRect: SQUARE, cropPreset: '1:1' }, landscape, DX, SQUARE],
  ['a free crop', { cropRect: SQUARE, cropPreset: 'free' }, portrait, null, SQUARE],
])('pastes %s (%o) onto %o with the camera crop %o as %o', (_what, crop, size, sourceCropRect, cropRect) => {
  const copied = clipboardOf(editOfRecords(null, crop), landscape, COPY_PARAMETER_KEYS, 0);
  const stored = createPayload({}, { sourceCropRect });
  const edited = editOfRow(stored);
  const open = withPasted(edited, copied, { sourcePath: 'a.nef', isHlg: false, size });
  // A second clipboard with the same crop is made from a stored row, so both ways of making one
  // are held to the same result.
  const wholeEdit = createClipboardFromRow(
    createPayload({ cropSize: 50 }, { cropOrientation: 'landscape', ...crop }),
  );
  const closed = [copied, wholeEdit].map(
    (clip) =>
      clip &&
      editOfRow(
        buildPersistedEditPayloadFromClipboard({ clip, existingRow: stored, size, sourcePath: 'a.nef' }),
      ),
  );
  // The paste into the open edit comes first, then the two into the stored row. The sides are
  // compared with `closeTo` because they are computed in floating point.
  for (const edit of [open, ...closed]) {
    expect(edit).toMatchObject({
      sourceCropRect,
      cropRect: mapValues(cropRect, (side) => expect.closeTo(side)),
    });
    // Only a crop in the picture's own shape turns with an upright target. The square and the free
    // crop keep the orientation with which they were copied.
    const orientation = size === portrait && edit?.cropPreset === 'orig' ? 'portrait' : 'landscape';
    expect(edit?.cropOrientation).toBe(orientation);
  }
});

it('words the values of the dialog', () => {
  const texts = Object.fromEntries(COPY_PARAMETER_KEYS.map((key) => [key, copyValueText(key, source)]));
  // The rotation is one quarter turn plus 2 degrees, so 92.0°. The contrast of 20.6 is rounded to
  // 21, and red is the only bent channel.
  expect(texts).toMatchObject({
    exposure: '+1.00',
    contrast: '21',
    rotation: '92.0°',
    fixedKelvin: '',
    toneCurve: 'On R',
  });
});

// Only the rotation is copied, so the source's transformH of 5 must not arrive. The target's
// transformV of -30 becomes a transformH of 30 instead.
it("turns the target's own keystone with the pasted quarter turns", () => {
  const clip = clipboardOf(source, size, ['rotation'], 0);
  const existingRow = createPayload({ transformV: -30 }, {});
  const open = withPasted(editOfRow(existingRow), clip, { sourcePath: 'a.jpg', isHlg: false, size });
  const closed = buildPersistedEditPayloadFromClipboard({ clip, existingRow, size, sourcePath: 'a.jpg' });
  for (const edit of [open, editOfRow(closed)])
    expect(edit).toMatchObject({ baseRotationDelta90: 1, params: { transformH: 30, transformV: 0 } });
});
