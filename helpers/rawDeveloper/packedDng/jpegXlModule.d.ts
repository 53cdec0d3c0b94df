// The package declares only its wrapper; we use the decoder beneath it.
declare module '*/icodec/dist/jxl-dec.js' {
  import type { JpegXlPicture } from './jpegXl.ts';

  export interface JpegXlDecoder {
    /** A text says why it failed. */
    decode(stream: Uint8Array): JpegXlPicture | string | null;
  }

  export default function load(options: { wasmBinary: Uint8Array }): Promise<JpegXlDecoder>;
}
