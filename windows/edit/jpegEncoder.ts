import type { Rectangle } from '../../common/base/rectangle.ts';
import type { Size } from '../../common/base/size.ts';

/** Takes a picture strip by strip, and then encodes it as often as it is asked to. */
export interface JpegEncoder {
  begin(size: Size): void;
  put(strip: Rectangle, rgba: Uint8ClampedArray<ArrayBuffer>): void;
  /** The quality goes from 0 to 1. Rejects when there is no memory for the picture. */
  encode(quality: number): Promise<Uint8Array<ArrayBuffer>>;
}

export const failureAt = ({ width, height }: Size) =>
  new Error(`A JPEG of ${width} x ${height} pixels could not be made`);

/** Works in the thread that calls it. */
export function createJpegEncoder(): JpegEncoder {
  const canvas = new OffscreenCanvas(1, 1);
  // This keeps the canvas in ordinary memory, where the GPU's limits don't count.
  const context = canvas.getContext('2d', { willReadFrequently: true });
  return {
    begin: ({ width, height }) => void Object.assign(canvas, { width, height }),
    put: ({ x, y, w, h }, rgba) => context?.putImageData(new ImageData(rgba, w, h), x, y),
    async encode(quality) {
      if (!context || context.isContextLost()) throw failureAt(canvas);
      const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality });
      const bytes = new Uint8Array(await jpeg.arrayBuffer());
      if (bytes.length === 0) throw failureAt(canvas);
      return bytes;
    },
  };
}
