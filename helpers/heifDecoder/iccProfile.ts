// Cameras name the colours of a HEIF file by the numbers of ITU-T H.273; programs read ICC profiles.

type Xyz = readonly [x: number, y: number, z: number];

/** Red, green and blue under the light D50. */
const colorants: Partial<Record<number, readonly [red: Xyz, green: Xyz, blue: Xyz]>> = {
  // BT.2020
  9: [
    [0.67348, 0.27904, -0.00194],
    [0.16566, 0.67534, 0.02998],
    [0.12505, 0.04562, 0.79686],
  ],
  // Display P3
  12: [
    [0.51512, 0.2412, -0.00105],
    [0.29198, 0.69225, 0.04189],
    [0.1571, 0.06657, 0.78407],
  ],
};
const PQ = 16;
const CURVE_POINTS = 4096;

/**
 * A profile that shows these colours on an ordinary screen. Empty when they are nearly those of sRGB, which is what
 * a picture without a profile is taken for. HLG is made to look right when it is read like an ordinary picture.
 */
export function profileOf(primaries: number, transfer: number): Uint8Array {
  const colours = colorants[primaries];
  if (!colours) return new Uint8Array();
  const curve = curveTag(transfer === PQ ? lightOfPq : lightOfSrgb);
  const tags: [name: string, data: Buffer][] = [
    ...colours.map((xyz, index): [string, Buffer] => [`${'rgb'[index]}XYZ`, xyzTag(xyz)]),
    ...[...'rgb'].map((colour): [string, Buffer] => [`${colour}TRC`, curve]),
  ];

  const table = Buffer.alloc(4 + 12 * tags.length);
  table.writeUInt32BE(tags.length);
  let end = HEADER_BYTES + table.length;
  for (const [index, [name, data]] of tags.entries()) {
    table.write(name, 4 + 12 * index);
    table.writeUInt32BE(end, 8 + 12 * index);
    table.writeUInt32BE(data.length, 12 + 12 * index);
    end += data.length;
  }
  return Buffer.concat([header(end), table, ...tags.map(([, data]) => data)]);
}

const HEADER_BYTES = 128;

function header(profileBytes: number): Buffer {
  const bytes = Buffer.alloc(HEADER_BYTES);
  bytes.writeUInt32BE(profileBytes);
  bytes.writeUInt32BE(0x02400000, 8); // version 2.4
  bytes.write('mntrRGB XYZ ', 12);
  bytes.write('acsp', 36);
  writeXyz(bytes, 68, [0.9642, 1, 0.8249]);
  return bytes;
}

function xyzTag(xyz: Xyz): Buffer {
  const bytes = Buffer.alloc(20);
  bytes.write('XYZ ');
  writeXyz(bytes, 8, xyz);
  return bytes;
}

function writeXyz(bytes: Buffer, at: number, xyz: Xyz): void {
  for (const [index, value] of xyz.entries()) bytes.writeInt32BE(Math.round(value * 65536), at + 4 * index);
}

function curveTag(lightOf: (sample: number) => number): Buffer {
  const bytes = Buffer.alloc(12 + 2 * CURVE_POINTS);
  bytes.write('curv');
  bytes.writeUInt32BE(CURVE_POINTS, 8);
  for (let point = 0; point < CURVE_POINTS; point++)
    bytes.writeUInt16BE(Math.round(65535 * lightOf(point / (CURVE_POINTS - 1))), 12 + 2 * point);
  return bytes;
}

const lightOfSrgb = (sample: number) =>
  sample <= 0.04045 ? sample / 12.92 : ((sample + 0.055) / 1.055) ** 2.4;

/** PQ samples name a brightness up to 10,000 cd/m², where white paper has 203. What is brighter is compressed. */
function lightOfPq(sample: number): number {
  const root = sample ** (1 / 78.84375);
  const brightness =
    10_000 * (Math.max(0, root - 0.8359375) / (18.8515625 - 18.6875 * root)) ** (1 / 0.1593017578125);
  const light = brightness / 203;
  return light <= 0.5 ? light : 1 - 0.5 * Math.exp(1 - 2 * light);
}
