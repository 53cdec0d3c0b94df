/** Keeps the parts of an edit consistent when one of them changes. */
import { pick } from 'es-toolkit';
import { haveSameItems } from '../../../common/base/memoize.ts';
import { AUTO_TONE_KEYS, type AutoToneLayer, withManualValues } from '../../../common/edit/autoToneLayer.ts';
import { createDefaultBrushRepairState } from '../../../common/edit/brushRepairState.ts';
import {
  type CropAspect,
  cropRectForAspectAndSize,
  isFreeShape,
  rotateCropOrientationForQuarterTurn,
  rotateCropRectForQuarterTurn,
} from '../../../common/edit/crop.ts';
import { DEFAULT_EDIT, type Edit, withCameraCrop } from '../../../common/edit/edit.ts';
import { clampToSlider } from '../../../common/edit/editParams.ts';
import { normalizeQuarterTurns, rotateKeystoneForQuarterTurn } from '../../../common/edit/geometry.ts';
import { sanitizeHlgHeifAutoToneLayer, stripUnsupportedHlgHeifParams } from '../../../common/edit/hlg.ts';
import { DEFAULT_LENS_CHOICES } from '../../../common/edit/lens/modes.ts';
import { isPictureControlAllowedForSource } from '../../../common/edit/looks.ts';
import type { PixelSize } from '../../../common/metadata/pixelSize.ts';
import { editorPreferences } from '../../edit/index.ts';
import { decodeSettingsOf } from './history.ts';

/**
 * Auto tone's layer after a change by hand: it gives up the sliders and the curve that were changed. The same object
 * when it keeps them all.
 */
export function autoToneAfterManualChange(before: Edit, after: Edit): AutoToneLayer | null {
  const layer = after.autoTone;
  if (!layer || layer !== before.autoTone) return layer;
  const moved = AUTO_TONE_KEYS.filter((key) => after.params[key] !== before.params[key]);
  const hasCurveChanged =
    after.toneCurveEnabled !== before.toneCurveEnabled ||
    after.toneCurveChannels !== before.toneCurveChannels;
  if (moved.length === 0 && !(hasCurveChanged && layer.curve)) return layer;

  const detached = hasCurveChanged ? { ...layer, curve: undefined } : layer;
  return withManualValues(detached, pick(after.params, moved));
}

const cropShapeOf = (edit: Edit) => [
  edit.params.cropSize,
  edit.cropPreset,
  edit.cropOrientation,
  edit.cropCustomEnabled,
  edit.cropCustomW,
  edit.cropCustomH,
];

/** "Original" is the shape to which the camera was set, which may be another than that of its sensor. */
export function cropAspectOf(edit: Edit, size: PixelSize): CropAspect {
  const { sourceCropRect: camera, cropPreset, cropCustomEnabled } = edit;
  if (!camera || cropPreset !== 'orig' || cropCustomEnabled || size.h === 0) return edit;
  const ratio = (camera.w * size.w) / (camera.h * size.h);
  return { ...edit, cropCustomEnabled: true, cropCustomW: Math.max(ratio, 1 / ratio), cropCustomH: 1 };
}

/** Fits the crop rectangle to a new crop shape or size, unless the same change has set the rectangle itself. */
export function withCropRefitted(before: Edit, after: Edit, size: PixelSize, turns: number): Edit {
  if (after.cropRect !== before.cropRect || haveSameItems(cropShapeOf(before), cropShapeOf(after)))
    return after;
  const aspect = cropAspectOf(after, size);
  const cropSize = cropSizeAfter(before, after);
  const cropRect = cropRectForAspectAndSize(after.cropRect, cropSize, aspect, size, turns);
  return { ...after, cropRect };
}

/** The slider of a stored edit may not tell the size of a free frame. So its change counts there, not where it stands. */
function cropSizeAfter(before: Edit, { cropRect, params, ...shape }: Edit): number {
  if (!isFreeShape(shape)) return params.cropSize;
  const change = params.cropSize / clampToSlider('cropSize', before.params.cropSize);
  return 100 * Math.max(cropRect.w, cropRect.h) * change;
}

/** The crop, its orientation and the keystone turn with the picture, so that it looks the same on its side. */
export function withQuarterTurns(edit: Edit, added: number): Edit {
  return {
    ...edit,
    baseRotationDelta90: normalizeQuarterTurns(edit.baseRotationDelta90 + added),
    cropOrientation: edit.cropOrientation && rotateCropOrientationForQuarterTurn(edit.cropOrientation, added),
    cropRect: rotateCropRectForQuarterTurn(edit.cropRect, added),
    params: rotateKeystoneForQuarterTurn(edit.params, added),
  };
}

/** An edit without changes. Its brush has the size that the user last set. */
export function newEdit(): Edit {
  return {
    ...DEFAULT_EDIT,
    brushRepair: createDefaultBrushRepairState(editorPreferences.brushRadius.read()),
  };
}

/** What Reset All leaves: how the still is decoded, and the camera's crop. */
export function resetEdit(edit: Edit): Edit {
  const reset = { ...newEdit(), ...decodeSettingsOf(edit) };
  return edit.sourceCropRect ? withCameraCrop(reset, edit.sourceCropRect) : reset;
}

/** An HLG NEF takes only HLG looks. In the SDK's HLG mode, every adjustment is removed that an HDR HEIF can't hold. */
export function withinHlgLimits(edit: Edit, isSdkMode: boolean): Edit {
  const looks = isPictureControlAllowedForSource(edit.pictureControl, true)
    ? edit
    : { ...edit, ...pick(DEFAULT_EDIT, ['pictureControl', 'pcApplyLevel']) };
  if (!isSdkMode) return looks;
  return {
    ...looks,
    ...DEFAULT_LENS_CHOICES,
    activeDLighting: DEFAULT_EDIT.activeDLighting,
    params: stripUnsupportedHlgHeifParams(edit.params),
    autoTone: edit.autoTone && sanitizeHlgHeifAutoToneLayer(edit.autoTone),
  };
}
