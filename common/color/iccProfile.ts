// Colour profiles for pictures whose colours are named elsewhere: in a RAW file's settings, in a clip's header.

type Xyz = readonly [x: number, y: number, z: number];
export type Colorants = readonly [red: Xyz, green: Xyz, blue: Xyz];

/** Under the light D50. */
const ADOBE_RGB: Colorants = [
  [0.60974, 0.31111, 0.01947],
  [0.20528, 0.62567, 0.06087],
  [0.14919, 0.06322, 0.74457],
];
export const DISPLAY_P3: Colorants = [
  [0.51512, 0.2412, -0.00105],
  [0.29198, 0.69225, 0.04189],
  [0.1571, 0.06657, 0.78407],
];
export const BT2020: Colorants = [
  [0.67348, 0.27904, -0.00194],
  [0.16566, 0.67534, 0.02998],
  [0.12505, 0.04562, 0.79686],
];

const HEADER_BYTES = 128;
const CURVE_POINTS = 4096;

export const lightOfSrgb = (sample: number) =>
  sample <= 0.04045 ? sample / 12.92 : ((sample + 0.055) / 1.055) ** 2.4;

/** PQ samples name a brightness up to 10,000 cd/m², where white paper has 203. What is brighter is compressed. */
export function lightOfPq(sample: number): number {
  const root = sample ** (1 / 78.84375);
  const brightness =
    10_000 * (Math.max(0, root - 0.8359375) / (18.8515625 - 18.6875 * root)) ** (1 / 0.1593017578125);
  const light = brightness / 203;
  return light <= 0.5 ? light : 1 - 0.5 * Math.exp(1 - 2 * light);
}

/** HLG is made to look right when it is read like an ordinary picture. */
export const iccProfiles = {
  adobeRgb: iccProfile(ADOBE_RGB, (sample) => sample ** 2.19921875),
  displayP3: iccProfile(DISPLAY_P3, lightOfSrgb),
  hlg: iccProfile(BT2020, lightOfSrgb),
  pq: iccProfile(BT2020, lightOfPq),
};

/** A profile by which programs show these colours on an ordinary screen. */
export function iccProfile(colorants: Colorants, lightOf: (sample: number) => number): Buffer {
  const curve = curveTag(lightOf);
  const tags = [
    ...colorants.map((xyz, index) => ({ name: `${'rgb'[index]}XYZ`, data: xyzTag(xyz) })),
    ...[...'rgb'].map((colour) => ({ name: `${colour}TRC`, data: curve })),
  ];
  const table = Buffer.alloc(4 + 12 * tags.length);
  table.writeUInt32BE(tags.length);
  let end = HEADER_BYTES + table.length;
  for (const [index, { name, data }] of tags.entries()) {
    table.write(name, 4 + 12 * index);
    // All three colours have the same curve, which stands at the end once.
    const isRepeated = index > 3;
    table.writeUInt32BE(isRepeated ? end - data.length : end, 8 + 12 * index);
    table.writeUInt32BE(data.length, 12 + 12 * index);
    if (!isRepeated) end += data.length;
  }
  return Buffer.concat([header(end), table, ...tags.slice(0, 4).map(({ data }) => data)]);
}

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
