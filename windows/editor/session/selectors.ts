/**
 * Values that follow from the editor's state. Components may pass a selector to `useEditor` if it gives the same value
 * while nothing has changed, and not a new object each time.
 */
import { isEqual } from 'es-toolkit';
import { createMemoizer } from '../../../common/base/memoize.ts';
import { isDngPath, isHeifPath, isNefPath } from '../../../common/decoding/fileKinds.ts';
import type { AutoToneConditions } from '../../../common/edit/auto/autoTone.ts';
import { haveSameShape } from '../../../common/edit/cameraCrop.ts';
import { rawCameraMatchSignature } from '../../../common/edit/cameraMatch.ts';
import { cameraMatchAmountOf, editsEqual } from '../../../common/edit/edit.ts';
import { type EditEngine, type EngineContext, resolveEditMode } from '../../../common/edit/engine.ts';
import type { StillFacts } from '../../../common/edit/storedEdit.ts';
import { canUseHlgHeifExport, isHlgLikeValue } from '../../../common/export/hlgHeif.ts';
import { canUseNativeHeif422Export } from '../../../common/export/platformGates.ts';
import { type PixelSize, parsePixelSize } from '../../../common/metadata/pixelSize.ts';
import { type DecodeRequest, getSourceSize, isRaw16 } from '../../edit/index.ts';
import type { EditorState, PreviewDisplayMode } from './editorStore.ts';
import { isRecorded } from './history.ts';

export const filePathOf = ({ still }: EditorState) => still?.path ?? '';
export const sourcePathOf = ({ still }: EditorState) => still?.sourcePath ?? '';

/** Whether the stored edit has been read, so that the edit may be changed. */
export const isLoaded = ({ status }: EditorState) => status === 'loaded' || status === 'unreadable';

/** Whether the edit on screen is the stored one. */
export const isSaved = ({ edit, storedEdit, mustSave }: EditorState) =>
  mustSave === null && editsEqual(edit, storedEdit);

/** Whether a picture is on the surface, be it the embedded one. */
export const isReady = ({ picture }: EditorState) => picture !== null;

/** Whether another picture is on its way to the surface. A lost surface may not come back, so nothing waits for it. */
export const isDeveloping = (state: EditorState) =>
  state.decodeStatus === 'decoding' ||
  (state.loadedPicture !== state.picture && state.gpu !== 'none' && state.gpu !== 'lost');

/** Whether the graphics card can show decoded pictures. Until its context has started, the answer is yes. */
export const canShowDecodes = ({ gpu }: EditorState) => gpu !== 'webgl1' && gpu !== 'none';

export function engineContextOf(state: EditorState): EngineContext {
  return { sourcePath: sourcePathOf(state), rawSettings: state.rawSettings, offers: state.offers };
}

/** The engine that the edit asks for on this machine. */
export const chosenEngineOf = (state: EditorState) => resolveEditMode(state.edit, engineContextOf(state));

/** The engine in force. */
export const engineOf = (state: EditorState): EditEngine => state.fallbackEngine ?? chosenEngineOf(state);

/** Whether no decode is to come, so that the user works on the 8-bit picture. */
export const isPreviewFinal = (state: EditorState) =>
  engineOf(state) === 'jpg' || state.decodeStatus === 'failed' || !canShowDecodes(state);

export function decodeRequestOf(state: EditorState): DecodeRequest {
  const { edit, rawSettings } = state;
  return { sourcePath: sourcePathOf(state), engine: engineOf(state), edit, rawSettings };
}

/** Whether the file is HLG, as its decode or its metadata tells. Its engine makes no difference. */
export function isHlgSource(state: EditorState): boolean {
  const { loadedPicture: picture, metadata } = state;
  const path = sourcePathOf(state);
  if (!isNefPath(path) && !isHeifPath(path)) return false;
  const isDecodedAsHlg = picture !== null && isRaw16(picture.source) && picture.source.isHLG;
  return isDecodedAsHlg || isHlgLikeValue(metadata?.profile) || isHlgLikeValue(metadata?.colorTransfer);
}

export const isNikonHlgSource = (state: EditorState) => isNefPath(sourcePathOf(state)) && isHlgSource(state);

/** The mode in which only those adjustments are offered that the Nikon SDK can write into an HDR HEIF. */
export const isNikonHlgSdkEditMode = (state: EditorState) =>
  canUseNativeHeif422Export() &&
  canUseHlgHeifExport(sourcePathOf(state), isHlgSource(state), engineOf(state));

/**
 * Whether the picture holds HLG values, which take neither curves nor repairs. The other engines make an ordinary
 * picture of an HLG file.
 */
export const isDevelopedAsHlg = (state: EditorState) =>
  isHlgSource(state) && ['nikon-sdk', 'heif-native'].includes(engineOf(state));

export const canUseHdrPreview = isDevelopedAsHlg;

export const effectivePreviewModeOf = (state: EditorState): PreviewDisplayMode =>
  canUseHdrPreview(state) ? state.previewDisplayMode : 'sdr';

const sizes = createMemoizer<PixelSize>(isEqual);

/** The size in which crops are reckoned, before any quarter turn; 0 by 0 while it is not known. */
export function displaySizeOf(state: EditorState): PixelSize {
  const { still, picture, originalResolution, edit } = state;
  const shown = picture && (picture.fullSize ?? getSourceSize(picture.source));
  const showsSensor = picture && (isRaw16(picture.source) || edit.sourceCropRect !== null);
  const isFinal = showsSensor || (picture && isDngPath(sourcePathOf(state)));
  return sizes([still, isFinal, shown?.width, shown?.height, originalResolution], () => {
    const pixels = shown && { w: shown.width, h: shown.height };
    const original = isFinal ? null : parsePixelSize(originalResolution);
    // A camera that is set to 1:1 may give its JPEG that shape, but name the size of its whole sensor.
    const isOriginal = original && (!pixels || haveSameShape(pixels, original));
    return isOriginal ? original : (pixels ?? { w: 0, h: 0 });
  });
}

export const baseRotation90Of = (state: EditorState) => state.edit.baseRotationDelta90;

/** For `payloadOf` and `isEdited`. A new object each time. */
export function stillFactsOf(state: EditorState): StillFacts {
  return {
    ...engineContextOf(state),
    size: state.picture && displaySizeOf(state),
    isHlg: isDevelopedAsHlg(state),
    shotProfile: state.metadata?.profile,
  };
}

export const canUndo = (state: EditorState) => state.history.index > 0 || !isRecorded(state.history, state);

export const canRedo = (state: EditorState) =>
  state.history.index < state.history.stack.length - 1 && isRecorded(state.history, state);

/** A lost surface leaves only the camera's JPEG to measure, and its values don't fit a decode. */
export const isAutoToneAnalysisPending = (state: EditorState) =>
  !isReady(state) ||
  isDeveloping(state) ||
  state.gpu === 'lost' ||
  state.lens?.lensCorrectionAnalysisPending === true;

/** What an auto tone would be measured under now. A new object each time. */
export function autoToneConditionsOf({ edit, rawSettings, picture, lens }: EditorState): AutoToneConditions {
  return {
    cameraMatchAmount: cameraMatchAmountOf(edit, rawSettings),
    cameraMatchSignature: rawCameraMatchSignature(picture?.cameraMatch),
    lensCorrectionSignature: lens?.effectiveLensCorrectionSignature ?? null,
  };
}
