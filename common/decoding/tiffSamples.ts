// The samples of a strip or tile of a TIFF structure, once its compression is undone.

export interface SampleLayout {
  width: number;
  height: number;
  /** Samples of a pixel that lie together. */
  channels: number;
  /** The bits of one sample. */
  bits: number;
  isFloat: boolean;
  isLittleEndian: boolean;
  /** TIFF's number for how each sample was stored as a difference from a neighbour. */
  predictor: number;
}

/** By predictor, how many pixels lie between the samples that are subtracted: mosaics compare equal colours. */
const DISTANCES: Partial<Record<number, number>> = { 2: 1, 34892: 2, 34893: 4, 3: 1, 34894: 2, 34895: 4 };
const FLOAT_PREDICTORS = [3, 34894, 34895];

export const rowBytesOf = ({ width, channels, bits }: SampleLayout) =>
  Math.ceil((width * channels * bits) / 8);

/**
 * Integers of up to 16 bits come as they are, longer ones without their lowest bits, and floats with 65,535 for
 * `white`. What the bytes don't hold is 0. The bytes may be changed.
 */
export function samplesOf(bytes: Uint8Array, layout: SampleLayout, white = 1): Uint16Array {
  const { width, height, channels, predictor } = layout;
  const samples = new Uint16Array(width * height * channels);
  const rowBytes = rowBytesOf(layout);
  const count = width * channels;
  const distance = channels * (DISTANCES[predictor] ?? 0);
  const read = layout.isFloat ? floatReader(layout, white) : integerReader(layout);
  for (let y = 0; (y + 1) * rowBytes <= bytes.length && y < height; y++) {
    const row = bytes.subarray(y * rowBytes, (y + 1) * rowBytes);
    const to = samples.subarray(y * count, (y + 1) * count);
    if (distance > 0 && layout.isFloat) addLeft(row, distance);
    read(row, to);
    if (distance > 0 && !layout.isFloat) addLeft(to, distance, 2 ** Math.min(layout.bits, 16) - 1);
  }
  return samples;
}

function addLeft(row: Uint8Array | Uint16Array, distance: number, mask = 0xff): void {
  for (let index = distance; index < row.length; index++)
    row[index] = ((row[index] ?? 0) + (row[index - distance] ?? 0)) & mask;
}

type RowReader = (row: Uint8Array, to: Uint16Array) => void;

function integerReader({ bits, isLittleEndian }: SampleLayout): RowReader {
  if (bits === 8) return (row, to) => to.set(row);
  if (bits === 16 || bits === 32) {
    const size = bits / 8;
    const highest = isLittleEndian ? size - 1 : 0;
    const next = isLittleEndian ? size - 2 : 1;
    return (row, to) => {
      for (let index = 0; index < to.length; index++)
        to[index] = ((row[index * size + highest] ?? 0) << 8) | (row[index * size + next] ?? 0);
    };
  }
  // Packed without gaps, the highest bit first in either byte order.
  return (row, to) => {
    let [buffer, filled, at] = [0, 0, 0];
    for (let index = 0; index < to.length; index++) {
      for (; filled < bits; filled += 8) buffer = ((buffer << 8) | (row[at++] ?? 0)) & 0xffffff;
      filled -= bits;
      to[index] = (buffer >>> filled) & (2 ** bits - 1);
    }
  };
}

function floatReader({ bits, isLittleEndian, predictor }: SampleLayout, white: number): RowReader {
  const size = bits / 8;
  // With a predictor, the highest bytes of all samples come first, then the next lower ones.
  const isInPlanes = FLOAT_PREDICTORS.includes(predictor);
  const isReversed = isLittleEndian && !isInPlanes;
  const sample = new DataView(new ArrayBuffer(4));
  return (row, to) => {
    const [step, stride] = isInPlanes ? [1, to.length] : [size, 1];
    for (let index = 0; index < to.length; index++) {
      for (let byte = 0; byte < size; byte++)
        sample.setUint8(isReversed ? size - 1 - byte : byte, row[index * step + byte * stride] ?? 0);
      const share = floatIn(sample, bits) / white;
      // A sample that is not a number becomes black, too.
      to[index] = share > 0 ? Math.min(65_535, Math.round(share * 65_535)) : 0;
    }
  };
}

/** How many bits of a short float are its exponent. */
const EXPONENT_BITS: Partial<Record<number, number>> = { 16: 5, 24: 7 };

function floatIn(bytes: DataView, bits: number): number {
  const exponentBits = EXPONENT_BITS[bits];
  if (!exponentBits) return bytes.getFloat32(0);
  const stored = bytes.getUint32(0) >>> (32 - bits);
  const one = 2 ** (bits - 1 - exponentBits);
  const exponent = Math.floor(stored / one) % 2 ** exponentBits;
  const fraction = (stored % one) / one;
  const size = (exponent === 0 ? 2 * fraction : 1 + fraction) * 2 ** (exponent + 1 - 2 ** (exponentBits - 1));
  return stored >= 2 ** (bits - 1) ? -size : size;
}
