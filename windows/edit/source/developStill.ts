/** From a picture and an edit to all that the renderer needs. */
import type { RawSettings } from '../../../common/decoding/rawSettings.ts';
import { scaleRawCameraMatch } from '../../../common/edit/cameraMatch.ts';
import { cameraMatchAmountOf, type Edit, withCameraCrop } from '../../../common/edit/edit.ts';
import type { RepairPatch } from '../../../common/edit/pixelRect.ts';
import { applyBrushRepairToSource } from '../../brush/index.ts';
import { loadFullRecords, useFileStore } from '../../state/index.ts';
import { type Drawing, drawingOf } from '../drawing.ts';
import { type LensSubject, loadLensProfile } from '../lens/index.ts';
import { isRaw16, type RenderSource } from '../renderSource.ts';
import { onSensor } from './onSensor.ts';
import type { StillPicture } from './stillPicture.ts';

/** With the user's share of the camera match, and without lens correction. */
export function drawingOfPicture(picture: StillPicture, edit: Edit, rawSettings: RawSettings): Drawing {
  return {
    ...drawingOf(edit),
    cameraMatch: scaleRawCameraMatch(picture.cameraMatch, cameraMatchAmountOf(edit, rawSettings)),
  };
}

/** Null for an 8-bit picture, which the camera has corrected already. */
export function lensSourceOf({ source, developer }: StillPicture): LensSubject['source'] {
  if (!isRaw16(source)) return null;
  const { width, height, isHLG } = source;
  const embeddedLensCorrectionStatus = developer?.embeddedLensCorrectionStatus ?? 'unknown';
  return { width, height, isHLG, embeddedLensCorrectionStatus };
}

interface DevelopRequest {
  sourcePath: string;
  edit: Edit;
  /** The stored form of the edit, for its repairs. */
  cropJson: string | null;
  rawSettings: RawSettings;
  /** An export fails rather than go out without a repair. */
  purpose: 'export' | 'preview';
  signal?: AbortSignal;
}

/**
 * Develops a still to draw its edit once, off screen. The answered `source` includes the edit's repairs, and is drawn
 * in place of the picture's own.
 */
export async function developStill(
  picture: StillPicture,
  request: DevelopRequest,
): Promise<{ source: RenderSource; drawing: Drawing; repairs: RepairPatch[] }> {
  const { cropJson, rawSettings, purpose, signal } = request;
  // An edit that was pasted without opening the still doesn't know the camera's crop, nor does a still without an edit.
  const edit = picture.cameraCrop ? withCameraCrop(request.edit, picture.cameraCrop) : request.edit;
  const { source, fullSize, cameraCrop } = onSensor(picture, edit.sourceCropRect, request.sourcePath);
  const [lensfunProfile, repairs] = await Promise.all([
    lensProfileOf(picture, request),
    applyBrushRepairToSource(source, cropJson, { fullSize, cameraCrop, purpose, signal }),
  ]);
  return { source, drawing: { ...drawingOfPicture(picture, edit, rawSettings), lensfunProfile }, repairs };
}

async function lensProfileOf(picture: StillPicture, { sourcePath, edit }: DevelopRequest) {
  const source = lensSourceOf(picture);
  if (!source) return null;
  await loadFullRecords([{ filePath: sourcePath }]);
  const metadata = useFileStore.getState().fileMetadataMap.get(sourcePath) ?? null;
  const { engine } = picture;
  const subject = { sourcePath, engine, choices: edit, metadata, source, looks: [edit.pictureControl] };
  return loadLensProfile(subject);
}
