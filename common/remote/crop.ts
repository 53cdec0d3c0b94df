/** The part of an edit's crop state that a phone's crop editor knows. The rest is never taken from a phone. */
import { pick } from 'es-toolkit';
import { defineRecord, enumField, numberField, refine } from '../base/record.ts';
import { CROP_PRESETS, type CropRect, cropRectFromCenter, DEFAULT_CROP } from '../edit/crop.ts';
import { cropSettingsRecord } from '../edit/cropState.ts';

const { fields } = cropSettingsRecord;

/** As small as the crop size slider makes it. */
const SMALLEST_SIDE = 0.01;

const withSmallestSides = ({ x, y, w, h }: CropRect): CropRect =>
  Math.min(w, h) < SMALLEST_SIDE
    ? cropRectFromCenter(x + w / 2, y + h / 2, Math.max(w, SMALLEST_SIDE), Math.max(h, SMALLEST_SIDE))
    : { x, y, w, h };

const remoteCropRecord = defineRecord({
  ...pick(fields, ['autoCropEnabled', 'cropCustomEnabled', 'baseRotationDelta90']),
  cropRect: refine(fields.cropRect, withSmallestSides),
  sourceCropRect: refine(fields.sourceCropRect, (rect) => rect && withSmallestSides(rect)),
  cropPreset: refine(fields.cropPreset, (name) => CROP_PRESETS.find(({ key }) => key === name)?.key),
  cropOrientation: enumField(['landscape', 'portrait']),
  cropCustomW: numberField({ min: 0.1 }),
  cropCustomH: numberField({ min: 0.1 }),
  /** The quarter turns, with those of the camera. They count only where `baseRotationDelta90` is missing. */
  baseRotation90: fields.baseRotationDelta90,
});

/** What can't be used is left out. */
export const parseRemoteCrop = remoteCropRecord.parsePatch;

/** All that the camera's JPEG shows. With an older crop's place on the sensor, it would be the whole sensor. */
export const NO_CROP = {
  cropRect: DEFAULT_CROP,
  sourceCropRect: null,
  autoCropEnabled: true,
  cropPreset: 'orig',
  baseRotationDelta90: 0,
};
