import type { RawImageData } from 'libraw-wasm';
import type { Development, Library, Settings } from './libraw.ts';
import { createOutput, type Output, rgbBytesOf, writePart } from './output.ts';
import { plainDng } from './packedDng/plainDng.ts';
import type { Strip } from './strips.ts';

export interface StripOrder extends SensorData {
  settings: Settings;
  strip: Strip;
  output: Output;
}

/** The sensor data in the form that LibRaw gets. */
export interface SensorData {
  file: Uint8Array;
  /** The unpacked picture of a DNG that LibRaw can't unpack. */
  samples: Uint16Array | null;
}

export interface DevelopedPart {
  levels: Development['levels'];
  hasPinkHighlights: boolean;
}

/** Null when LibRaw made a picture of another size, as it does for sensors whose pixels lie diagonally. */
export function developStrip(library: Library, order: StripOrder): DevelopedPart | null {
  const { cropbox, developed, kept } = order.strip;
  const [, top, , rows] = cropbox;
  const { image, levels } = order.samples
    ? library.develop(plainDng(order.file, order.samples, { top, rows }), order.settings)
    : library.develop(order.file, { ...order.settings, cropbox });
  if (image.width !== developed.w || image.height !== developed.h) return null;
  writePart(order.output, rgbBytesOf(image), developed, kept);
  return { levels, hasPinkHighlights: hasPinkHighlights(image) };
}

export function developWhole(
  library: Library,
  { file, samples }: SensorData,
  settings: Settings,
  path: string,
): DevelopedPart {
  const { image, levels } = library.develop(samples ? plainDng(file, samples) : file, settings);
  const output = { path, width: image.width, height: image.height };
  const whole = { x: 0, y: 0, w: image.width, h: image.height };
  createOutput(output);
  writePart(output, rgbBytesOf(image), whole, whole);
  return { levels, hasPinkHighlights: hasPinkHighlights(image) };
}

const SAMPLED_EVERY = 61;
const MIN_PINK_SAMPLES = 8;
const NEARLY_WHITE = 65_000;

/** Where a sensor clips early, white balance lifts red and blue to the limit, and green stays behind. */
function hasPinkHighlights({ data, colors }: RawImageData): boolean {
  if (colors !== 3) return false;
  const isFull = (index: number) => (data[index] ?? 0) >= NEARLY_WHITE;
  let count = 0;
  for (let red = 0; red < data.length; red += 3 * SAMPLED_EVERY)
    if (isFull(red) && !isFull(red + 1) && isFull(red + 2)) count++;
  return count >= MIN_PINK_SAMPLES;
}
