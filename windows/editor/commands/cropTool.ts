import {
  cropRectForAspectAndSize,
  cropRectsNearlyEqual,
  defaultCropOrientationForNatural,
  isDefaultCropRect,
} from '../../../common/edit/crop.ts';
import { commit } from '../session/commit.ts';
import { useEditor } from '../session/editorStore.ts';
import { baseRotation90Of, displaySizeOf } from '../session/selectors.ts';
import { showView } from '../view/viewport.ts';
import { FIT } from '../view/zoom.ts';

export function toggleCrop(isOn: boolean): void {
  useEditor.setState({ cropEnabled: isOn });
  if (!isOn) return;
  showView(FIT);
  fitFirstCrop();
}

/** What the header of the crop section does. */
export function toggleCropSection(): void {
  if (useEditor.getState().cropEnabled) {
    useEditor.setState({ cropEnabled: false, focusedSlider: null });
    showView(FIT);
  } else {
    // While another slider or the brush has the focus, the crop frame is hidden.
    useEditor.setState({ focusedSlider: null });
    toggleCrop(true);
  }
}

/** A still without a crop gets one of the chosen shape. A crop that the user or the camera has made stays. */
function fitFirstCrop(): void {
  const state = useEditor.getState();
  const { edit } = state;
  const size = displaySizeOf(state);
  if (size.w === 0 || !isDefaultCropRect(edit.cropRect) || edit.sourceCropRect) return;
  const turns = baseRotation90Of(state);
  const followsPicture = edit.cropPreset === 'orig' && !edit.cropCustomEnabled;
  const cropOrientation = followsPicture ? null : edit.cropOrientation;
  const aspect = { ...edit, cropOrientation };
  const cropRect = cropRectForAspectAndSize(edit.cropRect, edit.params.cropSize, aspect, size, turns);
  // An orientation that was pasted from a picture standing the other way up would turn the frame when its size changes.
  const pictureOrientation = defaultCropOrientationForNatural(size, turns);
  const hasForeignOrientation =
    followsPicture && (edit.cropOrientation ?? pictureOrientation) !== pictureOrientation;
  // Merely opening the tool is no edit.
  if (hasForeignOrientation || !cropRectsNearlyEqual(cropRect, edit.cropRect))
    commit({ cropRect, cropOrientation });
}
