/** The crop as the page holds it, and as it travels. `frame` is always the size of the crop frame after all turns. */
import { pick } from 'es-toolkit';
import {
  type CropAspect,
  type CropRect,
  cropRectForAspectAndSize,
  DEFAULT_CROP,
  defaultCropOrientationForNatural,
  frameRatioOf,
  inWholePicture,
  isDefaultCropRect,
  normalizeCropRect,
  relativeTo,
  rotateCropOrientationForQuarterTurn,
  rotateCropRectForQuarterTurn,
} from '../../common/edit/crop.ts';
import { type CropState, parseCropSettings } from '../../common/edit/cropState.ts';
import { snapValue } from '../../common/edit/editParams.ts';
import { normalizeQuarterTurns } from '../../common/edit/geometry.ts';
import type { PixelSize } from '../../common/metadata/pixelSize.ts';

export interface PhoneCrop extends CropAspect {
  /** In fractions of the camera's own crop, which is all that the page gets to see. */
  cropRect: CropRect;
  /** The camera's own crop, as it lies before the user's quarter turns. */
  sourceCropRect: CropRect | null;
  autoCropEnabled: boolean;
  /** Whether the direction was chosen on this page. */
  isOrientationManual: boolean;
}

const PLAIN_FIELDS = [
  'autoCropEnabled',
  'cropPreset',
  'cropCustomEnabled',
  'cropCustomW',
  'cropCustomH',
] as const;

const hasOriginalRatio = ({ cropPreset, cropCustomEnabled }: CropAspect) =>
  cropPreset === 'orig' && !cropCustomEnabled;

export function cropOf(cropState: CropState | null): PhoneCrop {
  const stored = parseCropSettings(cropState);
  const { sourceCropRect } = stored;
  const rect = normalizeCropRect(cropState?.cropRect);
  const source = sourceCropRect && rotateCropRectForQuarterTurn(sourceCropRect, stored.baseRotationDelta90);
  const cropRect = rect && source ? relativeTo(source, rect) : (rect ?? DEFAULT_CROP);
  const followsFrame = hasOriginalRatio(stored) && isDefaultCropRect(cropRect);
  return {
    ...pick(stored, PLAIN_FIELDS),
    cropRect,
    sourceCropRect,
    cropOrientation: followsFrame ? null : stored.cropOrientation,
    isOrientationManual: false,
  };
}

export const DEFAULT_PHONE_CROP = cropOf(null);

export const orientationOf = (crop: PhoneCrop, frame: PixelSize) =>
  crop.cropOrientation ?? defaultCropOrientationForNatural(frame, 0);

/**
 * The crop as the desktop gets it. `turns` are all quarter turns, `sourceTurns` those of the camera. The desktop goes
 * by the difference, which is the user's own turns.
 */
export function outgoingCropState(crop: PhoneCrop, frame: PixelSize, turns: number, sourceTurns: number) {
  const source = rotateCropRectForQuarterTurn(crop.sourceCropRect ?? DEFAULT_CROP, turns - sourceTurns);
  return {
    ...pick(crop, [...PLAIN_FIELDS, 'sourceCropRect']),
    cropRect: inWholePicture(source, crop.cropRect),
    cropOrientation: orientationOf(crop, frame),
    baseRotation90: normalizeQuarterTurns(turns),
    baseRotationDelta90: normalizeQuarterTurns(turns - sourceTurns),
  };
}

/** The rectangle of the chosen ratio and size, around the middle of the present one. */
export function fitted(crop: PhoneCrop, cropSize: number, frame: PixelSize): PhoneCrop {
  return { ...crop, cropRect: cropRectForAspectAndSize(crop.cropRect, cropSize, crop, frame, 0) };
}

export function cropSizeOf(crop: PhoneCrop, frame: PixelSize): number {
  const largest = fitted(crop, 100, frame).cropRect;
  return snapValue('cropSize', 100 * Math.max(crop.cropRect.w / largest.w, crop.cropRect.h / largest.h));
}

/**
 * With the original ratio, the crop takes the direction of the photo, unless the user has chosen one. With any other
 * ratio, it keeps its direction.
 */
export function withPreset(crop: PhoneCrop, cropPreset: string, frame: PixelSize): PhoneCrop {
  const followsFrame = cropPreset === 'orig' && !crop.isOrientationManual;
  const cropOrientation = followsFrame ? null : orientationOf(crop, frame);
  return { ...crop, cropPreset, cropCustomEnabled: false, cropOrientation };
}

/** The crop after the photo was turned by `step` quarter turns. `frame` is the photo's size after that. */
export function turned(crop: PhoneCrop, step: number, cropSize: number, frame: PixelSize): PhoneCrop {
  const { cropRect, cropOrientation } = crop;
  const turnsAlong = cropOrientation && hasOriginalRatio(crop) && !crop.isOrientationManual;
  const result = {
    ...crop,
    cropRect: rotateCropRectForQuarterTurn(cropRect, step),
    cropOrientation: turnsAlong
      ? rotateCropOrientationForQuarterTurn(cropOrientation, step)
      : cropOrientation,
  };
  const keepsRect = isDefaultCropRect(cropRect) || frameRatioOf(result, frame) === null;
  return keepsRect ? result : fitted(result, cropSize, frame);
}
