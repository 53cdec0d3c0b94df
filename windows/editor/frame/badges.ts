/** What the top bar tells about an edit. */
import { isSupportedEditModeRawPath } from '../../../common/decoding/fileKinds.ts';
import { cropRectsNearlyEqual } from '../../../common/edit/crop.ts';
import { type Edit, untouchedCropOf } from '../../../common/edit/edit.ts';
import { ALL_SLIDER_KEYS, DEFAULT_PARAMS } from '../../../common/edit/editParams.ts';
import { inscribedScaleForRotation } from '../../../common/edit/geometry.ts';
import type { PixelSize } from '../../../common/metadata/pixelSize.ts';

export function editedCountOf(edit: Edit, isHlg: boolean): number {
  const { params, toneCurveEnabled, cropRect, sourceCropRect } = edit;
  const hasCameraCrop = sourceCropRect !== null && cropRectsNearlyEqual(cropRect, untouchedCropOf(edit));
  const moved = ALL_SLIDER_KEYS.filter(
    (key) => params[key] !== DEFAULT_PARAMS[key] && !(key === 'cropSize' && hasCameraCrop),
  );
  return moved.length + (toneCurveEnabled && !isHlg ? 1 : 0);
}

/** Whether the picture leaves a part of its frame uncovered. */
export function showsOverflow({ params, autoCropEnabled }: Edit, isHlgSdkMode: boolean): boolean {
  const amounts = isHlgSdkMode ? [params.rotation] : [params.rotation, params.transformH, params.transformV];
  return !autoCropEnabled && amounts.some((amount) => Math.abs(amount) > 0.01);
}

/** `turned` is the picture's size after its quarter turns. */
export function cropPixelSizeOf({ params, cropRect, autoCropEnabled }: Edit, turned: PixelSize) {
  const scale = inscribedScaleForRotation(params.rotation, turned.w, turned.h, autoCropEnabled);
  const w = Math.round(cropRect.w * turned.w * scale);
  const h = Math.round(cropRect.h * turned.h * scale);
  return { w, h, isCut: Math.abs(w - turned.w) > 1 || Math.abs(h - turned.h) > 1 };
}

/** What the size of the whole picture is called, beside that of the crop. */
export const wholePictureLabel = (sourcePath: string) =>
  isSupportedEditModeRawPath(sourcePath) ? 'RAW' : 'Original';

/** `source` is empty while nothing is cut off. */
export function sizeTextsOf(edit: Edit, turned: PixelSize, sourcePath: string) {
  const { w, h, isCut } = cropPixelSizeOf(edit, turned);
  return {
    megapixels: `${((w * h) / 1e6).toFixed(1)} MP`,
    crop: `Crop ${w} × ${h}`,
    source: isCut ? `${wholePictureLabel(sourcePath)} ${Math.round(turned.w)} × ${Math.round(turned.h)}` : '',
  };
}
