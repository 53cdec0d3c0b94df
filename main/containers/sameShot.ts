import { stat } from 'node:fs/promises';
import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import { isContentHere } from '../volumes/index.ts';
import { inspectFile } from './cameraFile.ts';
import { containerOf, findExif } from './exif.ts';
import { readMovie } from './movie.ts';
import { textOf } from './tiff.ts';

const MODEL = 0x0110;
const DATE_TIME_ORIGINAL = 0x9003;
const FIRST_READ_BYTES = 32 * 1024;
/** A camera takes this long at most to write the files of one shot. */
const WRITING_MS = 10_000;

/**
 * Whether two stills or two clips of one name were taken with one press of the button, as a RAW file and its JPEG or proxy
 * are. Files that don't tell, or are only in the cloud, are told by their times.
 */
export async function isSameShot(onePath: string, otherPath: string): Promise<boolean> {
  const areHere = await Promise.all([onePath, otherPath].map(isContentHere));
  const told = areHere.includes(false) ? null : await tellSameShot(onePath, otherPath);
  if (told !== null) return told;
  const [oneTime, otherTime] = await Promise.all([onePath, otherPath].map(writtenAt));
  return isAtOnce(oneTime, otherTime);
}

/** The same, by what the files themselves tell. Null when they don't. */
export async function tellSameShot(onePath: string, otherPath: string): Promise<boolean | null> {
  if (mediaKindOf(extensionOf(onePath))?.mediaType === 'movie') {
    const [one, other] = await Promise.all([onePath, otherPath].map(begunAt));
    return one && other ? isAtOnce(one, other) : null;
  }
  const [one, other] = await Promise.all([onePath, otherPath].map(shotIn));
  return one || other ? one === other : null;
}

const isAtOnce = (one = Number.NaN, other = Number.NaN) => Math.abs(one - other) <= WRITING_MS;

/** When a clip was begun, by its camera's clock. Null also for RED's own container, which has the time elsewhere. */
const begunAt = (filePath: string) =>
  inspectFile(
    filePath,
    (bytes) => (containerOf(bytes) === 'boxes' ? readMovie(bytes)?.createdAt : null),
    FIRST_READ_BYTES,
  );

/**
 * The time and the camera of a still; null when the file doesn't tell. Fractions of the second don't count: a RAW file and
 * its JPEG may give them with different precision.
 */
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
    () => undefined,
  );
