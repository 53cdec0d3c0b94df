// Where the picture of a media file comes from. Each kind of file has its loaders; the first that succeeds wins.
import path from 'node:path';
import type { Outcome } from '../../common/base/outcome.ts';
import { iccProfiles } from '../../common/color/iccProfile.ts';
import {
  extensionOf,
  mediaKindOf,
  RAW_EXTENSIONS,
  STILL_RAW_EXTENSIONS,
} from '../../common/library/mediaKinds.ts';
import {
  type Bytes,
  containerOf,
  findEmbeddedPreviews,
  findOrientation,
  firstDirectory,
  getJpegDimensions,
  inspectFile,
  jpegParts,
  numberOf,
  readMovie,
} from '../containers/index.ts';
import { decodeHeif } from '../decoders/index.ts';
import { isLibraryPath } from '../store/index.ts';
import { findProxyVideo } from '../video/index.ts';
import { isInAdobeRgb } from './adobeRgb.ts';
import { developedPicture } from './developedPicture.ts';
import { embeddedPicture } from './embeddedPicture.ts';
import { withColourProfile } from './jpegSettings.ts';
import { readPicture } from './readPicture.ts';
import { videoFrame } from './videoFrames.ts';

export interface SourcePicture {
  ok: true;
  /** An encoded picture, or the path of a file that is one. */
  image: Buffer | string;
  /** EXIF orientation of the media file, 1 to 8. */
  orientation: number;
  /** Whether the pixels need no turning. */
  isUpright: boolean;
  /** Whether parts of it are missing: good enough to look at, but not to export. */
  hasGaps?: boolean;
}

/** Takes the length that the picture's long edge should at least have, as far as the file can offer it. */
export type PictureLoader = (filePath: string, longEdge: number) => Promise<Outcome<SourcePicture>>;

/** Enough to tell what a file is. */
const SIGNATURE_BYTES = 16;
const WIDTH = 256;
const COMPRESSION = 259;
const OLD_JPEG = 6;
const PHOTOMETRIC = 262;
const RGB = 2;

/** The loaders for a file, best first. */
async function loadersFor(filePath: string): Promise<PictureLoader[]> {
  const extension = extensionOf(path.basename(filePath));
  const isRawStill = STILL_RAW_EXTENSIONS.includes(extension);
  if (!isRawStill && RAW_EXTENSIONS.includes(extension))
    return [embeddedPicture, cameraThumbnail, siblingFrame];
  if (mediaKindOf(extension)?.mediaType === 'movie') return [posterFrame];

  const format = await inspectFile(filePath, formatOf, SIGNATURE_BYTES);
  if (format === 'heif') return [decodedHeif];
  const isRaw = format === 'raw' || (format === null && isRawStill);
  if (isRaw) return [embeddedPicture, developedPicture, uncompressedPreview];
  return format === null ? [wrappedJpeg, ownPicture, ownPreview] : [ownPicture, ownPreview];
}

/** Phones and programs save stills under the extension of another format. Null for TIFF, which most RAW files are. */
function formatOf(bytes: Bytes): 'plain' | 'heif' | 'raw' | null {
  const container = containerOf(bytes);
  if (container === 'jpeg' || container === 'png') return 'plain';
  if (container === 'raf') return 'raw';
  if (container !== 'boxes') return null;
  const brand = bytes.at(8, 4)?.toString('latin1');
  if (brand === 'crx ') return 'raw';
  return brand === 'avif' ? 'plain' : 'heif';
}

/** Whether a program has to decode the file. That takes memory and cores, and the picture comes out upright. */
export function needsDecoder(filePath: string): boolean {
  const kind = mediaKindOf(extensionOf(path.basename(filePath)));
  return kind?.mediaType === 'movie' || kind?.codecType === 'HEIF';
}

/** The best picture of a file, which may yet turn out to be damaged. */
export function findPicture(filePath: string, longEdge: number): Promise<Outcome<SourcePicture>> {
  return withPicture(filePath, longEdge, async (picture) => picture);
}

/**
 * Uses the best picture of a file, and where that rejects the next. When all fail, the error lists each reason. A picture
 * that has to be developed may be given a smaller `developedEdge`.
 */
export async function withPicture<Result extends { ok: true }>(
  filePath: string,
  longEdge: number,
  use: (picture: SourcePicture) => Promise<Result>,
  developedEdge = longEdge,
): Promise<Outcome<Result>> {
  if (!isLibraryPath(filePath)) return { ok: false, error: 'The file is not in the library' };
  const errors: string[] = [];
  for (const load of await loadersFor(filePath)) {
    try {
      const picture = await load(filePath, load === developedPicture ? developedEdge : longEdge);
      if (picture.ok) return await use(picture);
      errors.push(picture.error);
    } catch (error) {
      // A full or failing disk is no reason to make do with a lesser picture.
      if (error instanceof Error && 'code' in error) return { ok: false, error: error.message };
      errors.push(String(error));
    }
  }
  return { ok: false, error: errors.join('; ') };
}

const ownPicture: PictureLoader = async (filePath) => {
  const found = await inspectFile(filePath, (bytes) => ({
    orientation: findOrientation(bytes),
    lacksProfile: jpegParts(bytes)?.colorProfile.length === 0 && isInAdobeRgb(bytes),
  }));
  if (!found) return { ok: false, error: 'The file cannot be read' };
  const { orientation, lacksProfile } = found;
  const image = lacksProfile
    ? withColourProfile(await readPicture(filePath), iccProfiles.adobeRgb())
    : filePath;
  return { ok: true, image, orientation, isUpright: orientation === 1 };
};

/** For a picture that is damaged or of an unknown kind. */
const ownPreview: PictureLoader = (filePath, longEdge) => embeddedPicture(filePath, longEdge, true);

/** Scanners wrap a whole JPEG into a TIFF, in an old way that sharp doesn't read. */
const wrappedJpeg: PictureLoader = async (filePath) => {
  const isThere = await inspectFile(filePath, (bytes) => {
    const page = firstDirectory(bytes, 0);
    if (!page || numberOf(page, COMPRESSION) !== OLD_JPEG) return false;
    return findEmbeddedPreviews(bytes, true).previews[0]?.width === numberOf(page, WIDTH);
  });
  return isThere ? embeddedPicture(filePath, Infinity, true) : { ok: false, error: 'no wrapped JPEG' };
};

/** The first picture in the RAW files of early cameras and of scanners is a small one in plain TIFF. */
const uncompressedPreview: PictureLoader = async (filePath, longEdge) => {
  const isThere = await inspectFile(filePath, (bytes) => {
    const first = firstDirectory(bytes, 0);
    return first && numberOf(first, PHOTOMETRIC) === RGB;
  });
  return isThere ? ownPicture(filePath, longEdge) : { ok: false, error: 'no uncompressed preview' };
};

const decodedHeif: PictureLoader = async (filePath, longEdge) => {
  const picture = await decodeHeif(filePath, { longEdge });
  if (!picture.ok) return picture;
  const { tiff: image, appliedOrientation: orientation, hasGaps } = picture;
  return { ok: true, image, orientation, isUpright: true, hasGaps };
};

/** Soon after the start, where few clips are still black. */
const posterFrame: PictureLoader = async (filePath, longEdge) => {
  const clip = await inspectFile(filePath, (bytes) => ({
    orientation: findOrientation(bytes),
    durationSeconds: readMovie(bytes)?.durationSeconds ?? 0,
  }));
  if (!clip) return { ok: false, error: 'The file cannot be read' };
  const start = await videoFrame(filePath, Math.min(1, clip.durationSeconds / 10), longEdge);
  // A clip of a single frame has none but the first.
  const frame = start.ok ? start : await videoFrame(filePath, 0, longEdge);
  return frame.ok ? { ok: true, image: frame.jpeg, orientation: clip.orientation, isUpright: true } : frame;
};

/** Some cameras put a small picture beside a clip, or beside the first of the files that a long take consists of. */
const cameraThumbnail: PictureLoader = async (filePath) => {
  const shot = filePath.slice(0, -path.extname(filePath).length);
  for (const name of new Set([shot, shot.replace(/_\d{3}$/, '')])) {
    const image = await readPicture(`${name}.RTN`).catch(() => null);
    if (image && getJpegDimensions(image)) return { ok: true, image, orientation: 1, isUpright: true };
  }
  return { ok: false, error: 'no thumbnail of the camera' };
};

const siblingFrame: PictureLoader = async (filePath, longEdge) => {
  const sibling = await findProxyVideo(filePath);
  return sibling ? posterFrame(sibling, longEdge) : { ok: false, error: 'no playable clip beside it' };
};
