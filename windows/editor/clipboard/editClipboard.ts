/** Copying chosen settings of the open edit, and pasting them into it. */
import { mapValues, pick, uniq } from 'es-toolkit';
import { isNefPath } from '../../../common/decoding/fileKinds.ts';
import {
  type CopyParameterKey,
  copiedCameraCropOf,
  type EditClipboard,
  hasToneCurveCropState,
  pastedCropStateOf,
} from '../../../common/edit/clipboard.ts';
import { defaultCropOrientationForNatural } from '../../../common/edit/crop.ts';
import { type Edit, editOfRecords } from '../../../common/edit/edit.ts';
import { isSliderKey } from '../../../common/edit/editParams.ts';
import { quarterTurnsDeltaToDegrees, rotateKeystoneForQuarterTurn } from '../../../common/edit/geometry.ts';
import { cropOnTarget } from '../../../common/edit/pastedCrop.ts';
import {
  DEFAULT_TONE_CURVE_POINTS,
  TONE_CURVE_CHANNELS,
  toneCurveCropState,
  toneCurvePointsEqual,
} from '../../../common/edit/toneCurve.ts';
import type { PixelSize } from '../../../common/metadata/pixelSize.ts';

/** Copying one of these sliders copies the crop too. */
const GEOMETRY_KEYS: readonly string[] = ['rotation', 'cropSize', 'transformH', 'transformV'];

/**
 * These fields are pasted as they are. The quarter turns and the camera's crop are left out of the
 * list because `withPasted` treats them separately.
 */
const CROP_FIELDS = [
  'cropRect',
  'autoCropEnabled',
  'cropPreset',
  'cropOrientation',
  'cropCustomEnabled',
  'cropCustomW',
  'cropCustomH',
] as const;

/** `kelvin` is the white balance that a ticked "fixedKelvin" stands for. */
export function clipboardOf(
  edit: Edit,
  size: PixelSize,
  keys: readonly CopyParameterKey[],
  kelvin: number,
): EditClipboard {
  // A fixed white balance looks the same on the other still only if temperature and tint don't shift it.
  const whiteBalance = keys.includes('fixedKelvin') ? { fixedKelvin: kelvin, temperature: 0, tint: 0 } : {};
  // A condition that is false spreads to nothing, so without a geometry key or the curve this
  // stays empty and `cropJson` becomes null.
  const cropState = {
    ...(keys.some((key) => GEOMETRY_KEYS.includes(key)) && geometryOf(edit, size)),
    ...(keys.includes('toneCurve') && toneCurveCropState(edit.toneCurveEnabled, edit.toneCurveChannels)),
  };
  // The white balance is spread last, so its zeros win even when temperature or tint is ticked
  // too. Both names are also added to `keys`, since `withPasted` ignores a parameter that isn't
  // listed there.
  return {
    params: { ...pick(edit.params, keys.filter(isSliderKey)), ...whiteBalance },
    cropJson: Object.keys(cropState).length > 0 ? JSON.stringify(cropState) : null,
    keys: uniq([...keys, ...Object.keys(whiteBalance)]),
    cropMode: 'merge',
  };
}

function geometryOf(edit: Edit, size: PixelSize) {
  const turns = edit.baseRotationDelta90;
  // `cropRect` and the rest are copied even for a single keystone slider. A `sourceCropRect` of
  // null becomes undefined, which `JSON.stringify` leaves out.
  return {
    ...pick(edit, CROP_FIELDS),
    // Not pasted, but it tells whether the crop was touched.
    sourceCropRect: edit.sourceCropRect ?? undefined,
    cropOrientation: edit.cropOrientation ?? defaultCropOrientationForNatural(size, turns),
    baseRotationDelta90: turns,
  };
}

interface PasteTarget {
  sourcePath: string;
  /** Whether it is developed as HLG, and so takes no curves. */
  isHlg: boolean;
  /**
   * If either side is 0, the size counts as unknown.
   */
  size: PixelSize;
}

/**
 * Returns a new edit and leaves the given one as it was. The settings are merged first and the
 * crop is fitted last, because its place depends on the merged turns and parameters.
 */
export function withPasted(edit: Edit, clip: EditClipboard, target: PasteTarget): Edit {
  const { sourcePath, isHlg, size } = target;
  const cropState = pastedCropStateOf(clip);
  // This is a whole edit, with defaults for what the clip lacks. Nothing may be taken from it
  // without checking that the clip has it, or the target's own settings would be reset.
  const pasted = editOfRecords(clip.params, cropState);
  const isPasted = (key: string) => clip.keys.includes(key) && key in clip.params;
  // Tests for presence, not for the value: a pasted 0 is a real choice and turns a rotated target
  // back.
  const hasTurns = 'baseRotationDelta90' in cropState || 'baseRotation90' in cropState;
  const hasCurves = hasToneCurveCropState(cropState) && !isHlg;
  // Only the maker's SDK decodes with a fixed white balance.
  const needsNikonSdk = isPasted('fixedKelvin') && pasted.params.fixedKelvin > 0 && isNefPath(sourcePath);
  const fields = CROP_FIELDS.filter((field) => field in cropState);
  const turns = hasTurns ? pasted.baseRotationDelta90 : edit.baseRotationDelta90;
  // The target's keystone follows the picture as it turns. With a target at 0 turns and a pasted
  // 1, transformV -30 becomes transformH 30. Pasted sliders replace these values afterwards, in
  // `mapValues`, and so aren't turned here.
  const own = rotateKeystoneForQuarterTurn(edit.params, turns - edit.baseRotationDelta90);
  const after: Edit = {
    ...edit,
    ...pick(pasted, fields),
    baseRotationDelta90: turns,
    ...(hasCurves && pick(pasted, ['toneCurveEnabled', 'toneCurveChannels'])),
    ...(needsNikonSdk && { engine: 'nikon-sdk', enginePinned: true }),
    params: mapValues(own, (value, key) => (isPasted(key) ? pasted.params[key] : value)),
  };
  // Without a copied crop, the target keeps its own.
  if (!('cropRect' in cropState)) return after;
  // `cropSize` is taken out of the result because it belongs in `params`, while the other crop
  // fields lie directly on the edit. If none comes back, the merged value stays.
  const { cropSize = after.params.cropSize, ...crop } = cropOnTarget(after, copiedCameraCropOf(clip), {
    sourceCropRect: edit.sourceCropRect,
    size: size.w > 0 && size.h > 0 ? size : null,
  });
  return { ...after, ...crop, params: { ...after.params, cropSize } };
}

/** The value that the copy dialog shows beside a key. */
export function copyValueText(key: CopyParameterKey, edit: Edit): string {
  // The curve has to be dealt with first, as it has no number in `params`.
  if (key === 'toneCurve') return toneCurveText(edit);
  const value = edit.params[key];
  switch (key) {
    case 'fixedKelvin':
      return value === 0 ? '' : `${value} K`;
    case 'exposure':
      // Only the plus has to be added, since `toFixed` writes the minus itself: 1 gives "+1.00"
      // and -0.5 gives "-0.50".
      return `${value >= 0 ? '+' : ''}${value.toFixed(2)}`;
    case 'rotation':
      // Shows the whole turn of the picture: one quarter turn and a slider at 2 give "92.0°".
      return `${(quarterTurnsDeltaToDegrees(edit.baseRotationDelta90) + value).toFixed(1)}°`;
    default:
      return String(Math.round(value));
  }
}

function toneCurveText({ toneCurveEnabled, toneCurveChannels }: Edit): string {
  if (!toneCurveEnabled) return 'Off';
  const bent = TONE_CURVE_CHANNELS.filter(
    (channel) => !toneCurvePointsEqual(toneCurveChannels[channel], DEFAULT_TONE_CURVE_POINTS),
  );
  // Bent channels show as first letters joined by a slash, so red alone gives "On R". With none
  // bent the joined text is empty, which `||` replaces with "Linear".
  return `On ${bent.map((channel) => channel.charAt(0).toUpperCase()).join('/') || 'Linear'}`;
}
