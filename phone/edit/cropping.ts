/** The changes of the Crop tab. Each goes to the desktop at once, and is stored when the tab is left. */
import type { CropOrientation, CropRect } from '../../common/edit/crop.ts';
import { normalizeQuarterTurns } from '../../common/edit/geometry.ts';
import { update } from '../page/state.ts';
import { createPause } from '../page/taps.ts';
import { type CropFrame, displaySize, picture } from '../viewer/picture.ts';
import { fitted, outgoingCropState, type PhoneCrop, turned, withPreset } from './cropRecord.ts';
import { edit, isCropping } from './editState.ts';
import { setFocusedSliderKey } from './focus.ts';
import { hasUnsavedCrop, noteCropChange, sendRemoteControl } from './liveEdit.ts';

/** A finger that has just dragged something must not press what happens to lie under it. */
export const cropCommandGuard = createPause();

/** Until the stored crop and its picture have arrived, any change would replace the stored crop with defaults. */
export const canCrop = () =>
  isCropping() && edit.isKnown && picture.cropFrame !== null && !picture.isCropFrameComing;

/** Answers the record for the desktop. */
export function changeCrop(crop: PhoneCrop): object {
  const { renderedTurns = 0, localTurns = 0, sourceTurns = 0 } = picture.cropFrame ?? {};
  const outgoing = outgoingCropState(crop, displaySize(), renderedTurns + localTurns, sourceTurns);
  update(edit, { crop });
  if (!picture.display?.isPushed) update(picture, { display: null });
  noteCropChange(outgoing);
  return outgoing;
}

/**
 * Some cameras store a crop of their own, and the page shows that part as if it were the whole photo. The desktop
 * learns of it only when it has developed the file. A crop that the user has drawn before that was sent with a wrong
 * place in the whole picture, so it is sent once more.
 */
export function adoptCameraCrop(sourceCropRect: CropRect | null): void {
  if (!sourceCropRect || edit.crop.sourceCropRect) return;
  update(edit, { crop: { ...edit.crop, sourceCropRect } });
  if (hasUnsavedCrop())
    sendRemoteControl({ action: 'set-crop-state', crop: changeCrop(edit.crop), reason: 'crop-live' });
}

export const fittedToControls = (crop: PhoneCrop) => fitted(crop, edit.params.cropSize, displaySize());

function runCropCommand(crop: PhoneCrop, reason: string): void {
  if (cropCommandGuard.isOn()) return;
  setFocusedSliderKey(null);
  sendRemoteControl({ action: 'set-crop-state', crop: changeCrop(crop), reason });
}

export const setCropPreset = (preset: string) =>
  runCropCommand(fittedToControls(withPreset(edit.crop, preset, displaySize())), 'crop-preset');

export const setCropOrientation = (cropOrientation: CropOrientation) =>
  runCropCommand(
    fittedToControls({ ...edit.crop, cropOrientation, isOrientationManual: true }),
    'crop-orientation',
  );

export const setAutoCrop = (autoCropEnabled: boolean) =>
  runCropCommand({ ...edit.crop, autoCropEnabled }, 'crop-auto');

export function rotateQuarter(step: -1 | 1): void {
  const { cropFrame } = picture;
  if (!cropFrame || cropCommandGuard.isOn()) return;
  changeCrop(turnFrame({ ...cropFrame, unheardTurns: cropFrame.unheardTurns + 1 }, step));
  sendRemoteControl({ action: 'rotate90', crop: { delta90: step }, reason: 'crop-rotate90' });
}

export function noteHeardTurn(): void {
  const { cropFrame } = picture;
  if (cropFrame?.unheardTurns)
    update(picture, { cropFrame: { ...cropFrame, unheardTurns: cropFrame.unheardTurns - 1 } });
}

/**
 * Follows a photo that is turned at the desk while the phone crops it. Otherwise the phone's next crop would turn it
 * back.
 */
export function adoptTurns(turns: number): void {
  const { cropFrame, isCropFrameComing } = picture;
  if (!cropFrame || isCropFrameComing || cropFrame.unheardTurns > 0) return;
  const step = normalizeQuarterTurns(turns - cropFrame.renderedTurns - cropFrame.localTurns);
  if (step === 0) return;
  const crop = turnFrame(cropFrame, step);
  if (hasUnsavedCrop()) changeCrop(crop);
  else update(edit, { crop });
}

/** Answers the crop that has turned with it. */
function turnFrame(cropFrame: CropFrame, step: number): PhoneCrop {
  update(picture, { cropFrame: { ...cropFrame, localTurns: cropFrame.localTurns + step } });
  return turned(edit.crop, step, edit.params.cropSize, displaySize());
}
