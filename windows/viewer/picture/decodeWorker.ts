// Each picture has a worker of its own: scaling a large one would hold up the page for many frames.
import type { PixelSize } from '../../../common/metadata/pixelSize.ts';

/** Enough for the histogram and the navigator. */
const SMALLEST_EDGE = 512;

export interface DecodeRequest {
  /** An address, or the JPEG itself. */
  source: string | Blob;
  /**
   * The size of the stored pixels. When it is known, the smaller levels are made beside the picture and not after it.
   */
  size?: PixelSize;
}

/** Answered by the worker, and handed back to it to be freed. */
export interface Levels {
  levels: ImageBitmap[];
}

export type DecodeAnswer = Levels | { failure: 'missing' | 'damaged'; error: string };

addEventListener('message', async ({ data }: MessageEvent<DecodeRequest | Levels>) => {
  if ('levels' in data) {
    for (const level of data.levels) level.close();
    return close();
  }
  const answer = await decode(data);
  postMessage(answer, { transfer: 'levels' in answer ? answer.levels : [] });
});

async function decode({ source, size }: DecodeRequest): Promise<DecodeAnswer> {
  let jpeg: Blob;
  try {
    jpeg = typeof source === 'string' ? await download(source) : source;
  } catch (error) {
    return { failure: 'missing', error: String(error) };
  }
  try {
    // Only the whole picture decides whether the file is damaged.
    const halving = size && decodeHalves(jpeg, size).catch(() => undefined);
    const [picture, halves] = await Promise.all([createImageBitmap(jpeg), halving]);
    return { levels: halves ? [picture, ...halves] : await withHalves(picture) };
  } catch (error) {
    return { failure: 'damaged', error: String(error) };
  }
}

async function download(address: string): Promise<Blob> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`The picture was refused with status ${response.status}`);
  return response.blob();
}

/** A JPEG decodes faster at half its size than at its own. Undefined when the decoder doesn't scale this one. */
async function decodeHalves(jpeg: Blob, { w, h }: PixelSize): Promise<ImageBitmap[] | undefined> {
  if (Math.max(w, h) < 2 * SMALLEST_EDGE) return undefined;
  const [desiredWidth, desiredHeight] = [Math.ceil(w / 2), Math.ceil(h / 2)];
  const decoder = new ImageDecoder({
    data: await jpeg.arrayBuffer(),
    type: 'image/jpeg',
    desiredWidth,
    desiredHeight,
  });
  const { image } = await decoder.decode();
  const half = image.displayWidth === desiredWidth ? await createImageBitmap(image) : undefined;
  image.close();
  decoder.close();
  return half && withHalves(half);
}

async function withHalves(picture: ImageBitmap): Promise<ImageBitmap[]> {
  const { width, height } = picture;
  if (Math.max(width, height) < 2 * SMALLEST_EDGE) return [picture];
  // At half the size, the quickest filter is the mean of four pixels.
  const half = await createImageBitmap(picture, {
    resizeWidth: Math.ceil(width / 2),
    resizeHeight: Math.ceil(height / 2),
    resizeQuality: 'low',
  });
  return [picture, ...(await withHalves(half))];
}
