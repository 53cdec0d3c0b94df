/** What a change of an edit brings with it. */
import { pick } from 'es-toolkit';
import { haveSameItems } from '../../../common/base/memoize.ts';
import { AUTO_TONE_KEYS, type AutoToneLayer, withManualValues } from '../../../common/edit/autoToneLayer.ts';
import { createDefaultBrushRepairState } from '../../../common/edit/brushRepairState.ts';
import {
  cropRectForAspectAndSize,
  getCropAspectRatio,
  getRotatedCropNaturalSize,
  isDefaultCropRect,
  rotateCropOrientationForQuarterTurn,
  rotateCropRectForQuarterTurn,
} from '../../../common/edit/crop.ts';
import { DEFAULT_EDIT, type Edit, withCameraCrop } from '../../../common/edit/edit.ts';
import { normalizeQuarterTurns } from '../../../common/edit/geometry.ts';
import { sanitizeHlgHeifAutoToneLayer, stripUnsupportedHlgHeifParams } from '../../../common/edit/hlg.ts';
import { DEFAULT_LENS_CHOICES } from '../../../common/edit/lens/modes.ts';
import { isPictureControlAllowedForSource } from '../../../common/edit/looks.ts';
import type { PixelSize } from '../../../common/metadata/pixelSize.ts';
import { editorPreferences } from '../../edit/index.ts';
import { decodeSettingsOf } from './history.ts';

/** A slider or the curve that is set by hand is no longer auto tone's. The same layer when neither was. */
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

/** The crop follows its shape and size, unless the change has brought a rectangle of its own. */
export function withCropRefitted(before: Edit, after: Edit, size: PixelSize, turns: number): Edit {
  if (after.cropRect !== before.cropRect || haveSameItems(cropShapeOf(before), cropShapeOf(after)))
    return after;
  const cropRect = cropRectForAspectAndSize(after.cropRect, after.params.cropSize, after, size, turns);
  return { ...after, cropRect };
}

/** The crop and its aspect turn with the picture. */
export function withQuarterTurns(edit: Edit, added: number, size: PixelSize): Edit {
  const turns = normalizeQuarterTurns(edit.baseRotationDelta90 + added);
  const turned: Edit = {
    ...edit,
    baseRotationDelta90: turns,
    cropOrientation: edit.cropOrientation && rotateCropOrientationForQuarterTurn(edit.cropOrientation, added),
  };
  if (isDefaultCropRect(edit.cropRect)) return turned;

  const rect = rotateCropRectForQuarterTurn(edit.cropRect, added);
  const hasRatio = size.w > 0 && getCropAspectRatio(turned, getRotatedCropNaturalSize(size, turns)) !== null;
  const cropRect = hasRatio
    ? cropRectForAspectAndSize(rect, edit.params.cropSize, turned, size, turns)
    : rect;
  return { ...turned, cropRect };
}

/** With the brush as the user has last set it. */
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

/** An HLG NEF takes only HLG looks. In the SDK's HLG mode, all else goes that an HDR HEIF can't carry. */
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
