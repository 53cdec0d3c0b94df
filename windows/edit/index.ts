/**
 * Draws edits on the GPU, and stores them. Editor, edited previews and exports all draw through `EditRenderer`, so a
 * change of its shaders changes how every stored edit looks. Edits are stored through `persistedEditState`, whose
 * callers name the stored edit that they build on.
 */

export { computeRawCameraMatchFromEmbedded, imageToRGBA } from './analysis.ts';
export { detectLevel, detectUpright, measureStillTone, type ShownStill } from './autoCorrections.ts';
export { brushCoordinateOptionsOf } from './brushOverlay.ts';
export { type Drawing, drawingOf, outputSizeOf } from './drawing.ts';
export { renderEditedThumbnail } from './editedThumbnail.ts';
export { EditRenderer } from './editRenderer.ts';
export type { JpegEncoder } from './jpegEncoder.ts';
export { startJpegThread } from './jpegThread.ts';
export * from './lens/index.ts';
export { getPictureControlSampleSrc } from './looks/samples.ts';
export { MaskRenderer, type MaskView } from './maskRenderer.ts';
export type { Rgb16RenderResult } from './offscreenOutput.ts';
export { renderEditedJpeg } from './renderEdited.ts';
export { getSourceSize, isRaw16, type Raw16RenderSource, type RenderSource } from './renderSource.ts';
export { beginResponseTrace, logSaveComplete, markResponseTrace } from './responseTrace.ts';
export { applyClipboardToFiles } from './saved/applyClipboardToFiles.ts';
export { undrawnEdits } from './saved/artifactJobs.ts';
export {
  createDefaultAzNavigationMap,
  editorPreferences,
  type StoredPreference,
  storedPreference,
  storedSwitch,
} from './saved/editorPreferences.ts';
export { waitForEditExportOwnership } from './saved/exportOwnership.ts';
export { persistedEditState } from './saved/persistedEditState.ts';
export { type DecodeRequest, decodeKeyOf, decodeOrderOf, requestOfStoredEdit } from './source/decodeOrder.ts';
export { decodeOrFallBack, decodeStill, fallbackEngineOf } from './source/decodeStill.ts';
export { developStill, drawingOfPicture, lensSourceOf } from './source/developStill.ts';
export { onSensor } from './source/onSensor.ts';
export {
  loadPreviewPicture,
  loadQuickPreviewPicture,
  type PreviewPicture,
  type StillPicture,
} from './source/stillPicture.ts';
