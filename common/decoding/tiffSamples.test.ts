/*
 * Turns each table entry's hex text into bytes, reads them as a single row of one channel, and
 * compares the samples exactly.
 */
import { expect, it } from 'vitest';
import { type SampleLayout, samplesOf } from './tiffSamples.ts';

// In float 16, 0.5 is 38 00 and 0.25 is 34 00; in float 24, they are 3e 00 00 and 3d 00 00.
it.each<[what: string, bytes: string, layout: Partial<SampleLayout>, samples: number[]]>([
  ['12 bits without gaps', '123456 789abc', { bits: 12, isLittleEndian: true }, [0x123, 0x456, 0x789, 0xabc]],
  ['16 bits', '0102 0304', { bits: 16 }, [0x0102, 0x0304]],
  ['16 bits, little-endian', '0102 0304', { bits: 16, isLittleEndian: true }, [0x0201, 0x0403]],
  ['the upper half of 32 bits', '01020304', { bits: 32 }, [0x0102]],
  ['differences', '05 fe 01', { bits: 8, predictor: 2 }, [5, 3, 4]],
  ['differences of 16 bits', 'ffff 0002', { bits: 16, predictor: 2 }, [0xffff, 1]],
  ['differences in a mosaic', '05 09 01 02', { bits: 8, predictor: 34892 }, [5, 9, 6, 11]],
  ['floats', '3800 3400 bc00 4400', { bits: 16, isFloat: true }, [32768, 16384, 0, 65535]],
  ['differences of floats', '38fc cc00', { bits: 16, isFloat: true, predictor: 3 }, [32768, 16384]],
  ['24-bit floats', '3e0000 3d0000', { bits: 24, isFloat: true }, [32768, 16384]],
])('reads %s', (_, hex, given, expected) => {
  // The spaces must go first, since Buffer stops decoding at the first character that isn't a hex
  // digit.
  const bytes = Buffer.from(hex.replaceAll(' ', ''), 'hex');
  const layout = { bits: 8, channels: 1, isFloat: false, isLittleEndian: false, predictor: 1, ...given };
  // With one channel, the width equals the number of expected samples. For 05 fe 01 with predictor
  // 2, 5 + 254 = 259 keeps its low 8 bits, 3, and 3 + 1 gives 4.
  expect([...samplesOf(bytes, { ...layout, width: expected.length, height: 1 })]).toEqual(expected);
});
