/** What the desktop tells of the shown photo's edit, taken without disturbing what the user is doing. */
import { pick } from 'es-toolkit';
import { parseRecordJson } from '../../common/base/json.ts';
import { isDefaultCropRect } from '../../common/edit/crop.ts';
import { DEFAULT_PARAMS, editParamsRecord, isSliderKey } from '../../common/edit/editParams.ts';
import type { DesktopMessage } from '../../common/remote/messages.ts';
import { isLibraryMode } from '../page/screen.ts';
import { update } from '../page/state.ts';
import { showFailure } from '../page/status.ts';
import { loadSelectedFileMeta } from '../viewer/fileMeta.ts';
import {
  dropCropFrame,
  keepPushedPicture,
  picture,
  reloadPreviewSoon,
  showPushedPicture,
} from '../viewer/picture.ts';
import { adoptCameraCrop, adoptTurns } from './cropping.ts';
import { cropOf } from './cropRecord.ts';
import { edit, isCropping } from './editState.ts';
import { hasUnsavedCrop, newerKeys, noteEchoedParams, sendLiveParams, takeUpLostMoves } from './liveEdit.ts';
import { type Tone, toneOf } from './toneRecord.ts';

type Message<Type> = Extract<DesktopMessage, { type: Type }>;

export function applyRemoteStateMessage(message: Message<'edit-state' | 'params-updated'>): void {
  const isWhole = message.type === 'edit-state';
  noteEchoedParams(message.params);
  // While the user crops, the crop that the desktop reports is always behind the finger.
  if (!isWhole && message.source === 'pc' && isCropping()) {
    adoptCameraCrop(cropOf(parseRecordJson(message.cropJson)).sourceCropRect);
    // The desktop leaves out the crop while it has yet to carry out a change of it that a phone has asked for.
    if (message.cropJson !== undefined) adoptTurns(message.params.baseRotation90 ?? 0);
    return;
  }
  if (isWhole) takeUpLostMoves();
  const ownKeys = [...newerKeys(), edit.heldKey].filter(isSliderKey);
  const params = {
    ...(isWhole ? DEFAULT_PARAMS : edit.params),
    ...editParamsRecord.parsePatch(message.params),
    ...pick(edit.params, ownKeys),
  };
  update(edit, { params, isKnown: edit.isKnown || isWhole });
  if (message.cropJson !== undefined) parseCropJson(message.cropJson);
  // Sends the sliders that were moved without a connection, or whose values were lost with it.
  if (isWhole) sendLiveParams('live');
}

function parseCropJson(cropJson: string | null): void {
  const cropState = parseRecordJson(cropJson);
  if (!cropState && cropJson !== null) return;
  if (edit.heldKey !== 'amount' && edit.heldKey !== 'autoAmount') followTone(toneOf(cropState));
  if (hasUnsavedCrop()) return;
  const crop = cropOf(cropState);
  const isCameraCrop = crop.sourceCropRect !== null && isDefaultCropRect(crop.cropRect);
  update(edit, { crop, params: isCameraCrop ? { ...edit.params, cropSize: 100 } : edit.params });
}

/**
 * A preset with the amount 0 is stored as a straight line. The page goes on to show the preset, so that its amount can
 * be raised again.
 */
function followTone(tone: Tone): void {
  const { preset, amount } = edit.tone;
  const isTurnedDown = tone.preset === 'linear' && preset !== 'linear' && amount === 0;
  update(edit, { tone: isTurnedDown ? { ...tone, preset, amount } : tone });
}

export function showPushedFrame(jpeg: Blob, { previewState }: Message<'preview-begin'>): void {
  if (isLibraryMode()) return;
  const orientation = previewState.pixelsUpright ? 1 : previewState.sourceOrientation;
  const take = isCropping() ? keepPushedPicture : showPushedPicture;
  take(jpeg, orientation).catch(showFailure);
}

/** A pushed picture is newer than the saved one, which takes seconds to render for a large file. */
export function followSavedCommit(reason: string): void {
  if (isLibraryMode()) return;
  // A new crop moves the focus point.
  void loadSelectedFileMeta();
  if (!reason.startsWith('crop-') || isCropping()) return;
  if (picture.display?.isPushed) dropCropFrame();
  else reloadPreviewSoon();
}
