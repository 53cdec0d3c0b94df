// Where the picture of a media file comes from. Each kind of file has its loaders; the first that succeeds wins.
import { readFile } from 'node:fs/promises';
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
  findOrientation,
  getJpegDimensions,
  inspectFile,
  jpegParts,
  readMovie,
} from '../containers/index.ts';
import { decodeHeif } from '../decoders/index.ts';
import { isLibraryPath } from '../store/index.ts';
import { isInAdobeRgb } from './adobeRgb.ts';
import { developedPicture } from './developedPicture.ts';
import { embeddedPicture } from './embeddedPicture.ts';
import { withColourProfile } from './jpegSettings.ts';
import { findProxyVideo } from './proxyVideo.ts';
import { videoFrame } from './videoFrames.ts';

export interface SourcePicture {
  ok: true;
  /** An encoded picture, or the path of a file that is one. */
  image: Buffer | string;
  /** EXIF orientation of the media file, 1 to 8. */
  orientation: number;
  /** Whether the pixels need no turning. */
  isUpright: boolean;
}

/** Takes the length that the picture's long edge should at least have, as far as the file can offer it. */
export type PictureLoader = (filePath: string, longEdge: number) => Promise<Outcome<SourcePicture>>;

/** The loaders for a file, best first. */
function loadersFor(filePath: string): PictureLoader[] {
  const extension = extensionOf(path.basename(filePath));
  if (STILL_RAW_EXTENSIONS.includes(extension)) return [embeddedPicture, developedPicture];
  if (RAW_EXTENSIONS.includes(extension)) return [embeddedPicture, cameraThumbnail, siblingFrame];
  const kind = mediaKindOf(extension);
  if (kind?.mediaType === 'movie') return [posterFrame];
  return [kind?.codecType === 'HEIF' ? decodedHeif : ownPicture];
}

/** Whether a program has to decode the file. That takes memory and cores, and the picture comes out upright. */
export function needsDecoder(filePath: string): boolean {
  const kind = mediaKindOf(extensionOf(path.basename(filePath)));
  return kind?.mediaType === 'movie' || kind?.codecType === 'HEIF';
}

/** When all loaders fail, the error lists the reason of each. */
export async function findPicture(filePath: string, longEdge: number): Promise<Outcome<SourcePicture>> {
  if (!isLibraryPath(filePath)) return { ok: false, error: 'The file is not in the library' };
  const errors: string[] = [];
  for (const load of loadersFor(filePath)) {
    const picture = await load(filePath, longEdge).catch((error) => ({
      ok: false as const,
      error: String(error),
    }));
    if (picture.ok) return picture;
    errors.push(picture.error);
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
  const image = lacksProfile ? withColourProfile(await readFile(filePath), iccProfiles.adobeRgb) : filePath;
  return { ok: true, image, orientation, isUpright: orientation === 1 };
};

const decodedHeif: PictureLoader = async (filePath, longEdge) => {
  const picture = await decodeHeif(filePath, { longEdge });
  if (!picture.ok) return picture;
  return { ok: true, image: picture.tiff, orientation: picture.appliedOrientation, isUpright: true };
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
    const image = await readFile(`${name}.RTN`).catch(() => null);
    if (image && getJpegDimensions(image)) return { ok: true, image, orientation: 1, isUpright: true };
  }
  return { ok: false, error: 'no thumbnail of the camera' };
};

const siblingFrame: PictureLoader = async (filePath, longEdge) => {
  const sibling = await findProxyVideo(filePath);
  return sibling ? posterFrame(sibling, longEdge) : { ok: false, error: 'no playable clip beside it' };
};
