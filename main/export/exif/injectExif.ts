import { readFile } from 'node:fs/promises';
import { nameOf } from '../../../common/base/paths.ts';
import type { ExifSourceMetadata } from '../../../common/export/exportFile.ts';
import { getJpegDimensions } from '../../containers/index.ts';
import { writeWhole } from '../../files/index.ts';
import { APP0, APP1, insertSegments, segmentOf, stripSegments } from '../jpegSegments.ts';
import { exifOfPicture } from './exifOfPicture.ts';
import { EXIF_IDENTIFIER } from './exifPayload.ts';
import { calculateFrameTimestamp } from './exifTime.ts';

const DEFAULT_FPS = 30;

/** The JPEG with Exif data in place of any that it had. Never throws: what is no JPEG comes back as it was. */
export function injectExifFromFileMetadata(
  jpeg: Buffer,
  meta: ExifSourceMetadata,
  software?: string,
  userComment?: string,
): Buffer {
  try {
    const size = getJpegDimensions(jpeg);
    if (!size) throw new Error('Rendered JPEG has no valid SOF dimensions');
    const payload = exifOfPicture(meta, { width: size.w, height: size.h, software, userComment });
    return insertSegments(stripSegments(jpeg, APP1, EXIF_IDENTIFIER), [APP0], [segmentOf(APP1, payload)]);
  } catch (error) {
    console.warn('[exif-inject] injectExifFromFileMetadata failed:', error);
    return jpeg;
  }
}

type ClipExifMetadata = ExifSourceMetadata & { fps?: number | null };

interface ExtractedFrame {
  /** A JPEG file. */
  imagePath: string;
  frameNumber: number;
}

interface FrameOfClip extends ExtractedFrame {
  sourceVideoPath: string;
  videoMeta: ClipExifMetadata;
  software?: string;
}

/** Gives a frame's file the data of its clip, with the time of the frame. False when it can't be read or written. */
export async function injectExif(frame: FrameOfClip): Promise<boolean> {
  const { imagePath, frameNumber, sourceVideoPath, videoMeta, software } = frame;
  try {
    const creationTime =
      videoMeta.creationTime &&
      calculateFrameTimestamp(videoMeta.creationTime, frameNumber, videoMeta.fps || DEFAULT_FPS);
    const meta = { ...videoMeta, creationTime, lensMake: null, orientation: 1 };
    const comment = `Extracted from ${nameOf(sourceVideoPath)} frame ${frameNumber}`;
    const jpeg = injectExifFromFileMetadata(await readFile(imagePath), meta, software, comment);
    await writeWhole(imagePath, jpeg, { mayReplace: true });
    return true;
  } catch (error) {
    console.warn('[EXIF] injection failed:', error);
    return false;
  }
}

/** One frame after another. Answers how many succeeded. */
export async function batchInjectExif(
  frames: readonly ExtractedFrame[],
  sourceVideoPath: string,
  videoMeta: ClipExifMetadata,
  onProgress?: (done: number, total: number) => void,
): Promise<number> {
  let succeeded = 0;
  for (const [index, frame] of frames.entries()) {
    if (await injectExif({ ...frame, sourceVideoPath, videoMeta })) succeeded++;
    onProgress?.(index + 1, frames.length);
  }
  return succeeded;
}
