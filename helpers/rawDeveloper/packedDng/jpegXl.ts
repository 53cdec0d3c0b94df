import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import path from 'node:path';
// The package's own entry would bring all of its formats, some under licences that would bind the whole application.
import load, { type JpegXlDecoder } from '../../../node_modules/icodec/dist/jxl-dec.js';

export interface JpegXlPicture {
  width: number;
  height: number;
  /** Red, green, blue and transparency of each pixel; a grey picture has three equal ones. */
  samples: Uint8Array | Uint16Array;
}

// The library makes its answer with this function.
Object.assign(globalThis, {
  _icodec_ImageData: (data: Uint8ClampedArray, width: number, height: number, depth: number) => ({
    width,
    height,
    samples:
      depth > 8
        ? new Uint16Array(data.buffer, data.byteOffset, data.length / 2)
        : new Uint8Array(data.buffer),
  }),
});

let decoder: Promise<JpegXlDecoder> | undefined;

export async function decodeJpegXl(stream: Uint8Array): Promise<JpegXlPicture> {
  decoder ??= load({ wasmBinary: readFileSync(libraryFile()) });
  const picture = (await decoder).decode(stream);
  if (!picture || typeof picture === 'string') throw new Error(`JPEG XL: ${picture || 'not decoded'}`);
  return picture;
}

/** The build puts it beside the built file. */
function libraryFile(): string {
  const built = path.join(import.meta.dirname, 'jxl-dec.wasm');
  return existsSync(built) ? built : createRequire(import.meta.url).resolve('icodec/jxl-dec.wasm');
}
