// Of a damaged file, a decoder may make a picture that is black or white all over, and call that a success.
import { meanBy, range } from 'es-toolkit';
import { KVR16_HEADER_BYTES } from '../../common/decoding/kvr16.ts';
import { findEmbeddedPreviews, withCameraFile } from '../containers/index.ts';
import type { Raw16SessionImage } from '../store/index.ts';

/** Each sample lies on a page of memory of its own, and the first look at a page is slow. So there are few of them. */
const SAMPLE_COUNT = 3001;
const NEAR_BLACK = 0.001;
const NEAR_WHITE = 0.995;
/** The camera's own picture of a blank shot is this close to black or white, in spite of its tone curve. */
const PREVIEW_TOLERANCE = 0.15;

/** Whether the picture is blank and nothing shows that the shot itself was, as with the lens cap on. */
export async function isWronglyBlank(filePath: string, image: Raw16SessionImage): Promise<boolean> {
  const brightness = brightnessOf(image);
  if (brightness > NEAR_BLACK && brightness < NEAR_WHITE) return false;
  const preview = await previewBrightnessOf(filePath);
  return preview === null || Math.abs(preview - brightness) > PREVIEW_TOLERANCE;
}

function brightnessOf({ base, width, height }: Raw16SessionImage): number {
  const samples = new DataView(base.buffer, base.byteOffset + KVR16_HEADER_BYTES);
  const step = (width * height * 3) / SAMPLE_COUNT;
  return (
    meanBy(range(SAMPLE_COUNT), (index) => samples.getUint16(2 * Math.floor(index * step), true)) / 65535
  );
}

async function previewBrightnessOf(filePath: string): Promise<number | null> {
  const jpeg = await withCameraFile(filePath, async (file) => {
    const smallest = (await file.inspect(findEmbeddedPreviews)).previews.findLast(
      ({ format }) => format === 'jpeg',
    );
    return smallest ? file.read(smallest) : null;
  });
  if (!jpeg) return null;
  const { default: sharp } = await import('sharp');
  // The middle only: small previews often have black bars.
  const middle = sharp(jpeg).resize(32, 8, { fit: 'cover' }).greyscale().raw();
  const greys = await middle.toBuffer().catch(() => null);
  return greys && meanBy([...greys], (grey) => grey / 255);
}
