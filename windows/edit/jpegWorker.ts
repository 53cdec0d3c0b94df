/*
 * Runs the steps that `startJpegThread` posts, told apart by the key each holds; only an encode is
 * answered, with bytes or a failure.
 */
import type { Rectangle } from '../../common/base/rectangle.ts';
import type { Size } from '../../common/base/size.ts';
import { createJpegEncoder } from './jpegEncoder.ts';

export type JpegStep =
  { size: Size } | { strip: Rectangle; rgba: Uint8ClampedArray<ArrayBuffer> } | { quality: number };

export type JpegAnswer = { bytes: Uint8Array<ArrayBuffer> } | { failure: unknown };

/**
 * Shared by all steps: `begin` must precede the strips, because setting a canvas's size clears it.
 */
const encoder = createJpegEncoder();

addEventListener('message', ({ data }: MessageEvent<JpegStep>) => {
  if ('size' in data) encoder.begin(data.size);
  else if ('strip' in data) encoder.put(data.strip, data.rgba);
  else
    encoder.encode(data.quality).then(
      (bytes) => postMessage({ bytes } satisfies JpegAnswer, { transfer: [bytes.buffer] }),
      (failure) => postMessage({ failure } satisfies JpegAnswer),
    );
});
