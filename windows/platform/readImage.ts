import type { Rectangle } from '../../common/base/rectangle.ts';
import type { Size } from '../../common/base/size.ts';

/** At a power of two the browser takes the plain mean of the pixels. */
const OVERSAMPLING = 4;

/** The RGBA bytes of an image that is stretched to `size`, or of a part of that. Throws when they can't be read. */
export function readImage(image: CanvasImageSource, size: Size, part?: Rectangle): Uint8Array {
  return bytesOf(drawn(image, size, 'low', part));
}

/**
 * Like `readImage`, for a small copy with smooth edges. Slanted edges of a picture that is shrunk in one go become
 * steps.
 */
export function readSmoothCopy(image: CanvasImageSource, size: Size): Uint8Array {
  const larger = { width: size.width * OVERSAMPLING, height: size.height * OVERSAMPLING };
  return bytesOf(drawn(drawn(image, larger, 'high').canvas, size, 'high'));
}

function drawn(
  image: CanvasImageSource,
  { width, height }: Size,
  quality: ImageSmoothingQuality,
  { x, y, w, h }: Rectangle = { x: 0, y: 0, w: width, h: height },
): OffscreenCanvasRenderingContext2D {
  const context = new OffscreenCanvas(w, h).getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error(`There is no drawing surface of ${w}x${h} pixels`);
  context.imageSmoothingQuality = quality;
  context.drawImage(image, -x, -y, width, height);
  return context;
}

function bytesOf(context: OffscreenCanvasRenderingContext2D): Uint8Array {
  return new Uint8Array(context.getImageData(0, 0, context.canvas.width, context.canvas.height).data.buffer);
}
