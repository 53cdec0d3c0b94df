import { stat } from 'node:fs/promises';
import { isContentHere } from '../volumes/index.ts';
import { inspectFile } from './cameraFile.ts';
import { findExif } from './exif.ts';
import { textOf } from './tiff.ts';

const MODEL = 0x0110;
const DATE_TIME_ORIGINAL = 0x9003;
const FIRST_READ_BYTES = 32 * 1024;
/** A camera takes this long at most to write the files of one shot. */
const WRITING_MS = 10_000;

/**
 * Whether two stills of one name were taken with one press of the shutter, as a RAW file and its JPEG are. Fractions of
 * the second don't count: the two files may give them with different precision. Files that are only in the cloud are told
 * by their times.
 */
export async function isSameShot(onePath: string, otherPath: string): Promise<boolean> {
  const areHere = await Promise.all([onePath, otherPath].map(isContentHere));
  const [one, other] = areHere.includes(false) ? [] : await Promise.all([onePath, otherPath].map(shotIn));
  if (one || other) return one === other;
  const [oneTime, otherTime] = await Promise.all([onePath, otherPath].map(writtenAt));
  return Math.abs((oneTime ?? NaN) - (otherTime ?? NaN)) <= WRITING_MS;
}

/** The time and the camera of the shot; null when the file doesn't tell. */
const shotIn = (filePath: string): Promise<string | null> =>
  inspectFile(
    filePath,
    (bytes) => {
      const exif = findExif(bytes);
      if (!exif) return null;
      const { photo, image } = exif;
      // Older RAW files have the time in their first directory.
      const time = (photo && textOf(photo, DATE_TIME_ORIGINAL)) || textOf(image, DATE_TIME_ORIGINAL);
      return time ? `${time} ${textOf(image, MODEL)}` : null;
    },
    FIRST_READ_BYTES,
  );

const writtenAt = (filePath: string) =>
  stat(filePath).then(
    ({ mtimeMs }) => mtimeMs,
    () => null,
  );
