/*
 * Reads the clip's metadata, keeps the camera fields and the creation time, and has them written
 * into the still together with the frame number. A failure at any step is only logged, so the
 * caller may drop the promise.
 */
import { stat } from 'node:fs/promises';
import { pick } from 'es-toolkit';
import { inLocalZone } from '../../common/video/clipTime.ts';
import { injectExif } from '../export/index.ts';
import { readVideoMetadata } from '../metadata/index.ts';
import { applyTimeOverrideToMetadata } from '../store/index.ts';

/** Gives a still that a player has saved the camera data of its clip, and the time of its frame. */
export async function handleFrameExifInjection(
  imagePath: string,
  originalPath: string,
  currentTime: number,
  fps: number,
): Promise<void> {
  try {
    const videoMeta = { ...(await readCameraData(originalPath)), fps };
    // A time of 2.5 s at 24 fps gives frame 60. NaN, from a missing time or rate, falls back to 0.
    const frameNumber = Math.round(currentTime * fps) || 0;
    await injectExif({ imagePath, sourceVideoPath: originalPath, videoMeta, frameNumber });
  } catch (error) {
    console.error('[VideoPlayer] EXIF injection failed:', error);
  }
}

async function readCameraData(clipPath: string) {
  const clip = (await readVideoMetadata(clipPath, await stat(clipPath))) ?? {};
  const { creationTime } = applyTimeOverrideToMetadata(clipPath, clip);
  return {
    ...pick(clip, ['cameraMake', 'cameraModel', 'lensModel', 'iso', 'aperture', 'exposureTime']),
    creationTime: creationTime && inLocalZone(creationTime),
  };
}
