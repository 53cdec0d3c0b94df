// Colour profiles for pictures whose colours are named elsewhere: in a RAW file's settings, in a clip's header.
import { once } from 'es-toolkit';
import { pqToLinear, srgbToLinear } from './transferFunctions.ts';

type Xyz = readonly [x: number, y: number, z: number];
export type Colorants = readonly [red: Xyz, green: Xyz, blue: Xyz];

/** The primaries in XYZ, adapted to D50, the light that colour profiles refer to. */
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

/**
 * Each profile is computed when it is first needed. An HLG picture is made to look right also in programs that take it
 * for an ordinary one, so its profile has the curve of sRGB.
 */
export const iccProfiles = {
  adobeRgb: once(() => iccProfile(ADOBE_RGB, (sample) => sample ** 2.19921875)),
  displayP3: once(() => iccProfile(DISPLAY_P3, srgbToLinear)),
  hlg: once(() => iccProfile(BT2020, srgbToLinear)),
  pq: once(() => iccProfile(BT2020, pqToLinear)),
};

/** A profile by which programs show these colours on an ordinary screen. */
export function iccProfile(colorants: Colorants, toLinear: (sample: number) => number): Uint8Array {
  const curve = curveTag(toLinear);
  const tags = [
    ...colorants.map((xyz, index) => ({ name: `${'rgb'[index]}XYZ`, data: xyzTag(xyz) })),
    ...[...'rgb'].map((colour) => ({ name: `${colour}TRC`, data: curve })),
  ];
  const table = allocate(4 + 12 * tags.length);
  table.setUint32(0, tags.length);
  let end = HEADER_BYTES + table.byteLength;
  for (const [index, { name, data }] of tags.entries()) {
    writeText(table, 4 + 12 * index, name);
    // All three colours have the same curve, which stands at the end once.
    const isRepeated = index > 3;
    table.setUint32(8 + 12 * index, isRepeated ? end - data.byteLength : end);
    table.setUint32(12 + 12 * index, data.byteLength);
    if (!isRepeated) end += data.byteLength;
  }
  const parts = [header(end), table, ...tags.slice(0, 4).map(({ data }) => data)];
  return Uint8Array.from(parts.flatMap(({ buffer }) => [...new Uint8Array(buffer)]));
}

function header(profileBytes: number): DataView {
  const view = allocate(HEADER_BYTES);
  view.setUint32(0, profileBytes);
  view.setUint32(8, 0x02400000); // version 2.4
  writeText(view, 12, 'mntrRGB XYZ ');
  writeText(view, 36, 'acsp');
  writeXyz(view, 68, [0.9642, 1, 0.8249]);
  return view;
}

function xyzTag(xyz: Xyz): DataView {
  const view = allocate(20);
  writeText(view, 0, 'XYZ ');
  writeXyz(view, 8, xyz);
  return view;
}

function curveTag(toLinear: (sample: number) => number): DataView {
  const view = allocate(12 + 2 * CURVE_POINTS);
  writeText(view, 0, 'curv');
  view.setUint32(8, CURVE_POINTS);
  for (let point = 0; point < CURVE_POINTS; point++)
    view.setUint16(12 + 2 * point, Math.round(65535 * toLinear(point / (CURVE_POINTS - 1))));
  return view;
}

function allocate(byteLength: number): DataView {
  return new DataView(new ArrayBuffer(byteLength));
}

function writeText(view: DataView, at: number, ascii: string): void {
  for (const [index, letter] of [...ascii].entries()) view.setUint8(at + index, letter.charCodeAt(0));
}

function writeXyz(view: DataView, at: number, xyz: Xyz): void {
  for (const [index, value] of xyz.entries()) view.setInt32(at + 4 * index, Math.round(value * 65536));
}
