// What frames take over from the metadata of their clip.
import { isNil, omitBy, pick } from 'es-toolkit';
import type { ExifSourceMetadata } from '../export/exportFile.ts';
import type { FileMetadata } from '../metadata/fileMetadata.ts';
import { addVideoSourceTime, inLocalZone } from './clipTime.ts';
import type { ClipTiming } from './frameExtraction.ts';

const DEFAULT_FPS = 30;

const CAMERA_FIELDS = [
  'cameraMake',
  'cameraModel',
  'serialNumber',
  'lensModel',
  'lensSerialNumber',
  'focalLength',
  'focalLength35mm',
  'creationTime',
  'iso',
  'aperture',
  'exposureTime',
  'latitude',
  'longitude',
] as const;

export const clipTimingOf = (fileMeta: FileMetadata | undefined): ClipTiming => ({
  fps: Number.parseFloat(fileMeta?.fps ?? '') || DEFAULT_FPS,
  durationSec: fileMeta?.durationSeconds ?? 0,
});

/** What a clip's metadata say about the camera and the shot; undefined when they say nothing. */
export function buildVideoExtractMetadata(
  fileMeta: FileMetadata | undefined,
): ExifSourceMetadata | undefined {
  const known = omitBy(pick(fileMeta ?? {}, CAMERA_FIELDS), (value) => isNil(value) || value === '');
  if (known.creationTime) known.creationTime = inLocalZone(known.creationTime);
  return Object.keys(known).length > 0 ? known : undefined;
}

/** The same for the frame at a time of the clip, with the frame's own capture time. Resolve renders frames upright. */
export function buildDaVinciFrameMetadata(
  fileMeta: FileMetadata | undefined,
  sourceTimeSec: number,
): ExifSourceMetadata | undefined {
  const clip = buildVideoExtractMetadata(fileMeta);
  if (!clip) return undefined;
  // An ISO of 0 is none. Undefined, it also replaces the one in the clip's record when the frame is saved.
  if (Number(clip.iso) === 0) clip.iso = undefined;
  const frameTime = clip.creationTime && {
    creationTime: addVideoSourceTime(clip.creationTime, sourceTimeSec),
  };
  return { ...clip, ...frameTime, orientation: 1 };
}
