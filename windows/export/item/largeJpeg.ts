// JPEGs beyond the largest canvas of the browser, which encodes all others.
import type { Size } from '../../../common/base/size.ts';
import type { JpegEncoder } from '../../edit/index.ts';
import { sendPixels, withPixels } from '../../platform/index.ts';

export const MAX_CANVAS_PIXELS = 2 ** 28;

/** Has the main process encode, which is sent the whole picture each time. */
export function createLargeJpegEncoder(): JpegEncoder & Disposable {
  let size: Size = { width: 0, height: 0 };
  let rgb = new Uint8Array();
  return {
    begin(given) {
      size = given;
      rgb = new Uint8Array(size.width * size.height * 3);
    },
    put({ x, y, w, h }, rgba) {
      for (let row = 0, from = 0; row < h; row++) {
        let to = ((y + row) * size.width + x) * 3;
        for (let column = 0; column < w; column++, from += 4) {
          // What the picture doesn't cover becomes black.
          const cover = (rgba[from + 3] ?? 0) / 255;
          for (let channel = 0; channel < 3; channel++) rgb[to++] = (rgba[from + channel] ?? 0) * cover + 0.5;
        }
      }
    },
    async encode(quality) {
      const picture = { ...size, quality, pixels: await sendPixels(rgb) };
      const encoded = await withPixels(window.vexaAPI.exportEncodeJpeg(picture));
      if (!encoded.ok) throw new Error(encoded.error);
      return encoded.pixelData;
    },
    [Symbol.dispose]() {
      rgb = new Uint8Array();
    },
  };
}
