import { stat } from 'node:fs/promises';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import type { NormalizedPreview } from '../../common/library/preview.ts';
import { getJpegDimensions } from '../containers/index.ts';
import {
  getFileIndexEntry,
  getPixelsUpright,
  readPreviewMemoryCache,
  setPixelsUpright,
  writePreviewMemoryCache,
} from '../store/index.ts';
import { askDisk } from '../volumes/index.ts';
import { dataUrlOf } from './dataUrl.ts';
import { isForBrowsers, withOrientation } from './jpegSettings.ts';
import { openPicture, withContent } from './openPicture.ts';
import { type SourcePicture, withPicture } from './sourcePicture.ts';
import { orientationOf } from './uprightness.ts';

export interface PreviewBufferResult {
  /** A JPEG; for PNG files a PNG. Null when there is no preview. */
  buffer: Buffer | null;
  /** Whether the pixels need no turning. */
  preRotated: boolean;
  /** Why there is none. */
  error?: string;
}

type PreviewGeometry = Omit<NormalizedPreview, 'dataUrl'>;

/** Sensors twice as long are developed at half their size: the whole would take half a minute and most of the memory. */
const DEVELOPED_EDGE = 5000;

const inFlight = new SingleFlight<PreviewBufferResult>();

/** The largest picture that a file has to show, in its own size. */
export function getPreviewBuffer(filePath: string): Promise<PreviewBufferResult> {
  return inFlight.run(filePath, async () => {
    const version = await askDisk(filePath, () => stat(filePath));
    const known = readPreviewMemoryCache(filePath, version);
    if (known) return known;
    const use = async (found: SourcePicture) => ({
      ...found,
      buffer: await withContent(found.image, encode),
    });
    const picture = await withPicture(filePath, Number.POSITIVE_INFINITY, use, DEVELOPED_EDGE);
    if (!picture.ok) {
      console.warn(`[preview] ${filePath}: ${picture.error}`);
      return { buffer: null, preRotated: false, error: picture.error };
    }
    const { buffer } = picture;
    writePreviewMemoryCache(filePath, version, buffer, picture.isUpright);
    return { buffer, preRotated: picture.isUpright };
  });
}

/** The large preview as a JPEG, with the turn that shows it upright. */
export async function resolveNormalizedPreview(
  filePath: string,
): Promise<PreviewGeometry & { buffer: Buffer | null; error?: string }> {
  const [{ buffer, preRotated: pixelsUpright, error }, sourceOrientation] = await Promise.all([
    getPreviewBuffer(filePath),
    orientationOf(filePath),
  ]);
  const jpeg = buffer && !getJpegDimensions(buffer) ? await toJpeg(buffer) : buffer;
  const size = jpeg && getJpegDimensions(jpeg);
  if (!size) return { buffer: null, error, ...geometryOf({ ...EMPTY_PREVIEW, sourceOrientation }) };
  if (getPixelsUpright(filePath) !== pixelsUpright) setPixelsUpright(filePath, pixelsUpright);
  return {
    buffer: jpeg,
    ...geometryOf({ sourceOrientation, pixelsUpright, bufferW: size.w, bufferH: size.h }),
  };
}

/** The large preview for a window. What can't be shown gives an empty record. */
export async function normalizedPreviewOf(filePath: string): Promise<NormalizedPreview> {
  try {
    const { buffer, ...shown } = await resolveNormalizedPreview(filePath);
    return { dataUrl: buffer ? dataUrlOf(buffer) : '', ...shown };
  } catch (error) {
    console.warn(`[preview] ${filePath}:`, error);
    const sourceOrientation = getFileIndexEntry(filePath)?.orientation || 1;
    return buildNormalizedPreview({ dataUrl: '', ...EMPTY_PREVIEW, sourceOrientation });
  }
}

interface PreviewState {
  sourceOrientation: number;
  pixelsUpright: boolean;
  bufferW: number;
  bufferH: number;
}

const EMPTY_PREVIEW = { pixelsUpright: true, bufferW: 0, bufferH: 0 };

export function buildNormalizedPreview({
  dataUrl,
  ...state
}: PreviewState & { dataUrl: string }): NormalizedPreview {
  return { dataUrl, ...geometryOf(state) };
}

/** Degrees to the right by orientation. Overlays are turned, never mirrored. */
const ROTATIONS: Partial<Record<number, number>> = { 3: 180, 5: 270, 6: 90, 7: 90, 8: 270 };

function geometryOf({ sourceOrientation, pixelsUpright, bufferW, bufferH }: PreviewState): PreviewGeometry {
  const rotation = pixelsUpright ? 0 : (ROTATIONS[sourceOrientation] ?? 0);
  const swapAxes = rotation % 180 !== 0;
  return {
    sourceOrientation,
    pixelsUpright,
    displayWidth: swapAxes ? bufferH : bufferW,
    displayHeight: swapAxes ? bufferW : bufferH,
    overlayTransform: { cssTransform: rotation ? `rotate(${rotation}deg)` : '', rotation, swapAxes },
  };
}

/** Pictures that browsers know are handed on as they are. */
async function encode(image: Buffer | string): Promise<Buffer> {
  const opened = await openPicture(image);
  const { format, space } = await opened.metadata();
  const isKnown = space !== 'cmyk' && (format === 'jpeg' || format === 'png');
  if (!isKnown || typeof image === 'string' || !isForBrowsers(image)) return toJpeg(image);
  // Pages get the orientation separately, and would otherwise turn the picture twice.
  return format === 'png' ? image : withEnd(withOrientation(image, 1));
}

const END_OF_JPEG = Buffer.from([0xff, 0xd9]);

/** Browsers show what is left of a JPEG that was cut off, but only if it has an end. */
const withEnd = (jpeg: Buffer): Buffer =>
  jpeg.subarray(-END_OF_JPEG.length).equals(END_OF_JPEG) ? jpeg : Buffer.concat([jpeg, END_OF_JPEG]);

/** Neither a JPEG nor the pages' graphics can be longer. */
const MAX_EDGE = 65_500;
const MAX_PIXELS = 2 ** 28;

/** A JPEG in the picture's own size, or in the largest that is possible. */
async function toJpeg(image: Buffer | string): Promise<Buffer> {
  const opened = await openPicture(image, { failOn: 'none' });
  const { width, height } = await opened.metadata();
  const scale = Math.min(1, MAX_EDGE / Math.max(width, height), Math.sqrt(MAX_PIXELS / (width * height)));
  if (scale < 1) opened.resize(Math.floor(width * scale));
  return opened.flatten({ background: 'white' }).jpeg({ quality: 92, optimiseCoding: false }).toBuffer();
}
