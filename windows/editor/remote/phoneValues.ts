/** A phone's sliders and crop, laid over an edit. What can't be used is skipped, and all else in the edit stays. */
import type { UnknownRecord } from '../../../common/base/json.ts';
import { type Edit, withCameraCrop } from '../../../common/edit/edit.ts';
import { ALL_SLIDER_KEYS, clampToSlider, type EditParams } from '../../../common/edit/editParams.ts';
import { rotateKeystoneForQuarterTurn } from '../../../common/edit/geometry.ts';
import { parseRemoteCrop } from '../../../common/remote/crop.ts';

/** The given sliders that differ from the edit's, within their ranges. The fixed white balance is no slider. */
export function movedSliders({ params }: Edit, given: Partial<EditParams> = {}): Partial<EditParams> {
  const moved = ALL_SLIDER_KEYS.flatMap((key) => {
    const value = given[key];
    return value === undefined || value === params[key] ? [] : [[key, clampToSlider(key, value)]];
  });
  return Object.fromEntries(moved);
}

/**
 * Takes over the crop that a phone has sent. Phones don't know the correction of converging lines, so when they turn
 * the picture, it is turned here.
 */
export function withRemoteCrop(edit: Edit, crop: UnknownRecord | undefined): Edit {
  const { baseRotation90, ...known } = parseRemoteCrop(crop);
  // The phone's `baseRotation90` may include the camera's turns, so the user's own are preferred.
  const baseRotationDelta90 = baseRotation90 ?? edit.baseRotationDelta90;
  const sourceCropRect = known.sourceCropRect ?? edit.sourceCropRect;
  const cropped = { ...edit, baseRotationDelta90, ...known, sourceCropRect };
  // A phone that names no camera crop has not heard of it yet, and has drawn its own on the camera's JPEG.
  if (known.cropRect && !known.sourceCropRect && sourceCropRect)
    cropped.cropRect = withCameraCrop({ ...cropped, sourceCropRect: null }, sourceCropRect).cropRect;
  const turns = cropped.baseRotationDelta90 - edit.baseRotationDelta90;
  return turns === 0 ? cropped : { ...cropped, params: rotateKeystoneForQuarterTurn(edit.params, turns) };
}
