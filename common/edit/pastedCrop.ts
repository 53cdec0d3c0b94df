/** A crop that was copied from one picture, as it fits another. */
import type { PixelSize } from '../metadata/pixelSize.ts';
import { isReframedByCamera } from './cameraCrop.ts';
import {
  type CropRect,
  cropRectForAspectAndSize,
  cropRectsNearlyEqual,
  cropSizePercentFromSourceCropRect,
  DEFAULT_CROP,
  defaultCropOrientationForNatural,
  frameRatioOf,
  getRotatedCropNaturalSize,
  isFreeShape,
  relativeTo,
  rotateCropRectForQuarterTurn,
} from './crop.ts';
import type { CropSettings } from './cropState.ts';

/** The picture that a crop is pasted onto. */
interface TargetPicture {
  /** The camera's own crop. */
  sourceCropRect: CropRect | null;
  /** The size of its upright picture; null while it isn't known. */
  size: PixelSize | null;
}

type CropOnTarget = Pick<CropSettings, 'cropRect' | 'cropOrientation'> & { cropSize?: number };

/**
 * `pasted` is the target's edit with the crop exactly as it was copied. `copiedCameraCrop` is the crop that the camera
 * had made of the picture that was copied from.
 */
export function cropOnTarget(
  pasted: CropSettings,
  copiedCameraCrop: CropRect | null,
  target: TargetPicture,
): CropOnTarget {
  const { cropOrientation, cropPreset, baseRotationDelta90: turns } = pasted;
  const { size } = target;
  const turned = (rect: CropRect | null) => rotateCropRectForQuarterTurn(rect ?? DEFAULT_CROP, turns);
  const isOriginalShape = cropPreset === 'orig' && !pasted.cropCustomEnabled;
  const ownOrientation = size ? defaultCropOrientationForNatural(size, turns) : cropOrientation;

  // An untouched crop stays untouched: the target's camera may have made another one, or none.
  if (
    (isOriginalShape || isFreeShape(pasted)) &&
    cropRectsNearlyEqual(pasted.cropRect, turned(copiedCameraCrop))
  )
    return {
      cropRect: turned(target.sourceCropRect),
      cropOrientation: ownOrientation,
      cropSize: cropSizePercentFromSourceCropRect(target.sourceCropRect ?? DEFAULT_CROP),
    };
  // Until the target's camera crop is known, its crop refers to what the camera has kept.
  const cropRect =
    isReframedByCamera(copiedCameraCrop) && !target.sourceCropRect
      ? relativeTo(turned(copiedCameraCrop), pasted.cropRect)
      : pasted.cropRect;
  if (isOriginalShape && isNear(cropRect.w, cropRect.h)) return { cropRect, cropOrientation: ownOrientation };

  // The same fractions of a picture of another shape don't have the ratio that was chosen.
  const ratio = size && frameRatioOf(pasted, getRotatedCropNaturalSize(size, turns));
  const hasCameraShape = isOriginalShape && copiedCameraCrop !== null;
  if (!size || !ratio || hasCameraShape || isNear(cropRect.w / cropRect.h, ratio))
    return { cropRect, cropOrientation };
  const cropSize = Math.max(cropRect.w, cropRect.h) * 100;
  return { cropRect: cropRectForAspectAndSize(cropRect, cropSize, pasted, size, turns), cropOrientation };
}

/** Ratios within 2% count as equal, since a RAW file's metadata and its decode differ by the sensor's border. */
const isNear = (a: number, b: number) => Math.abs(a - b) <= 0.02 * b;
