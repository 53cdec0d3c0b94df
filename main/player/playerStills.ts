import path from 'node:path';
import { inLocalZone } from '../../common/video/clipTime.ts';
import { injectExif } from '../export/index.ts';
import {
  parseMetadata,
  parseNikonCameraInfo,
  probeFile,
  resolveVideoCreationTime,
} from '../metadata/index.ts';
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
    const frameNumber = Math.round(currentTime * fps) || 0;
    await injectExif({ imagePath, sourceVideoPath: originalPath, videoMeta, frameNumber });
  } catch (error) {
    console.error('[VideoPlayer] EXIF injection failed:', error);
  }
}

async function readCameraData(clipPath: string) {
  const [probe, nikon] = await Promise.all([probeFile(clipPath), parseNikonCameraInfo(clipPath)]);
  const probed = parseMetadata(probe, path.basename(clipPath), clipPath, 0);
  const { creationTime } = applyTimeOverrideToMetadata(clipPath, {
    ...probed,
    creationTime: resolveVideoCreationTime(probed.creationTime, nikon.dateTime, nikon.timezone),
  });
  return {
    cameraMake: nikon.make || probed.cameraMake,
    cameraModel: nikon.model || probed.cameraModel,
    lensModel: nikon.lensModel || probed.lensModel,
    creationTime: creationTime && inLocalZone(creationTime),
    iso: nikon.iso,
    aperture: nikon.aperture,
    exposureTime: nikon.exposureTime,
  };
}
