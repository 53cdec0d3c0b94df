/** Pictures of any size, drawn and read back a strip at a time. */
import type { Size } from '../../common/base/size.ts';
import type { Drawing, Sampling } from './drawing.ts';
import { throwOnGlError } from './gl/context.ts';
import type { Painter } from './gl/painter.ts';
import { createByteTarget, createFloatTarget } from './gl/readTarget.ts';
import { failureAt, type JpegEncoder } from './jpegEncoder.ts';
import { reduceStrips, type StripTaker } from './reduction.ts';
import { pauseBetweenStrips, stripSizeOf, stripsOf } from './tiling.ts';
import type { RenderTarget } from './uniforms.ts';

export interface JpegRenderResult extends Size {
  bytes: Uint8Array<ArrayBuffer>;
}

/** Red, green and blue as little-endian 16-bit samples, top row first. */
export interface Rgb16RenderResult extends Size {
  pixelData: Uint8Array<ArrayBuffer>;
}

export interface OffscreenJob extends Sampling {
  painter: Painter;
  drawing: Drawing;
  size: Size;
  signal: AbortSignal;
}

/** The JPEG format allows 65,535 pixels a side, but its usual encoder stops here. */
const MAX_JPEG_SIDE = 65_500;

/** What the source doesn't cover is transparent in the encoder, and so black in the JPEG. */
export async function drawForJpeg(job: OffscreenJob, encoder: JpegEncoder): Promise<void> {
  if (Math.max(job.size.width, job.size.height) > MAX_JPEG_SIDE) throw failureAt(job.size);
  encoder.begin(job.size);
  await forEachStrip(job, 'srgb8', (strip, samples) => encoder.put(strip, new Uint8ClampedArray(samples)));
}

export async function drawRgb16(
  job: OffscreenJob,
  encoding: 'srgbFloat' | 'hlgFloat',
): Promise<Rgb16RenderResult> {
  const { width, height } = job.size;
  const rgb = new Uint16Array(width * height * 3);
  await forEachStrip(job, encoding, ({ x, y, w, h }, samples) => {
    for (let row = 0; row < h; row++) {
      quantise(samples.subarray(row * w * 4, (row + 1) * w * 4), rgb.subarray(((y + row) * width + x) * 3));
    }
  });
  return { width, height, pixelData: new Uint8Array(rgb.buffer) };
}

/** From RGBA floats to 16-bit RGB. */
function quantise(rgba: ArrayLike<number>, rgb: Uint16Array): void {
  for (let from = 0, to = 0; from < rgba.length; from += 4) {
    for (let channel = 0; channel < 3; channel++) {
      const value = rgba[from + channel] ?? 0;
      rgb[to++] = value >= 1 ? 65535 : value > 0 ? value * 65535 + 0.5 : 0;
    }
  }
}

/** Hands over the picture at the job's size. */
async function forEachStrip(
  { painter, drawing, size, drawnSize, isSmoothed, signal }: OffscreenJob,
  encoding: RenderTarget['encoding'],
  take: StripTaker,
): Promise<void> {
  const isReduced = drawnSize.width > size.width || drawnSize.height > size.height;
  const takeDrawn = isReduced ? reduceStrips(drawnSize, size, take) : take;
  const { gl } = painter;
  const target = { encoding, isSmoothed };
  await painter.prepare(drawing, target);
  signal.throwIfAborted();

  const stripSize = stripSizeOf(drawnSize, painter.maxSize);
  const isFloat = encoding !== 'srgb8';
  using surface = isFloat ? createFloatTarget(gl, stripSize) : createByteTarget(gl, stripSize);
  const samples = new (isFloat ? Float32Array : Uint8Array)(stripSize.width * stripSize.height * 4);
  for (const strip of stripsOf(drawnSize, stripSize)) {
    gl.bindFramebuffer(gl.FRAMEBUFFER, surface.framebuffer);
    painter.paintForReading(drawing, target, drawnSize, strip);
    gl.readPixels(0, 0, strip.w, strip.h, gl.RGBA, isFloat ? gl.FLOAT : gl.UNSIGNED_BYTE, samples);
    throwOnGlError(gl, 'The picture could not be drawn');
    await pauseBetweenStrips(signal);
    takeDrawn(strip, samples.subarray(0, strip.w * strip.h * 4));
    await pauseBetweenStrips(signal);
  }
}
