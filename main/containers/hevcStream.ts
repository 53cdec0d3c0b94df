import type { Size } from '../../common/base/size.ts';

/** Kinds of units in an HEVC stream. */
const VIDEO_PARAMETERS = 32;
const SEQUENCE_PARAMETERS = 33;

/** The size of the picture in a bare HEVC stream; null when the bytes begin no such stream. */
export function hevcStreamSize(start: Buffer): Size | null {
  const units = unitsOf(start);
  const unitOf = (kind: number) => units.find((unit) => (unit[0] ?? 0) >> 1 === kind);
  const sequence = unitOf(SEQUENCE_PARAMETERS);
  return sequence && unitOf(VIDEO_PARAMETERS) ? sizeOf(sequence.subarray(2)) : null;
}

/** The units between the start codes 00 00 01. */
function unitsOf(stream: Buffer): Buffer[] {
  const startCode = Buffer.from([0, 0, 1]);
  const units: Buffer[] = [];
  let at = stream.indexOf(startCode);
  if (at < 0 || at > 1) return [];
  while (at >= 0) {
    const next = stream.indexOf(startCode, at + 3);
    units.push(stream.subarray(at + 3, next < 0 ? undefined : next));
    at = next;
  }
  return units;
}

function sizeOf(sequence: Buffer) {
  const bits = bitReader(withoutStuffing(sequence));
  bits.skip(4);
  const furtherLayers = bits.number(3);
  bits.skip(1);
  skipProfiles(bits, furtherLayers);
  bits.golomb();
  const chroma = bits.golomb();
  if (chroma === 3) bits.skip(1);
  const [width, height] = [bits.golomb(), bits.golomb()];
  if (bits.number(1) === 0) return { width, height };
  // The borders that are not shown, counted in samples of colour.
  const [left, right, top, bottom] = [bits.golomb(), bits.golomb(), bits.golomb(), bits.golomb()];
  const across = chroma === 1 || chroma === 2 ? 2 : 1;
  const down = chroma === 1 ? 2 : 1;
  return { width: width - across * (left + right), height: height - down * (top + bottom) };
}

function skipProfiles(bits: BitReader, furtherLayers: number) {
  bits.skip(96);
  if (furtherLayers === 0) return;
  const present = Array.from({ length: 8 }, () => ({ profile: bits.number(1), level: bits.number(1) }));
  for (const { profile, level } of present.slice(0, furtherLayers)) bits.skip(profile * 88 + level * 8);
}

/** The writer puts a 3 after two zeros, so that no start code appears inside a unit. */
function withoutStuffing(unit: Buffer): Buffer {
  return Buffer.from(unit.filter((byte, at) => byte !== 3 || unit[at - 1] !== 0 || unit[at - 2] !== 0));
}

type BitReader = ReturnType<typeof bitReader>;

/** Zeros follow after the end. */
function bitReader(from: Buffer) {
  let at = 0;
  const bit = () => ((from[at >> 3] ?? 0) >> (7 - (at++ & 7))) & 1;
  const number = (count: number) => {
    let value = 0;
    for (let n = 0; n < count; n++) value = value * 2 + bit();
    return value;
  };
  return {
    number,
    skip(count: number) {
      at += count;
    },
    /** A number in Golomb's code. It begins with as many zeros as it has binary digits after the leading one. */
    golomb() {
      let zeros = 0;
      while (zeros < 32 && bit() === 0) zeros++;
      return 2 ** zeros + number(zeros) - 1;
    },
  };
}
