/** The tables through which the shader reads the curves: red, green, blue and master in each entry. */
import { clamp } from 'es-toolkit';
import {
  clampToneCurveValue,
  curveFunction,
  isPointForm,
  type ToneCurveChannelPoints,
  type ToneCurvePoints,
} from './toneCurve.ts';

const TONE_CURVE_LUT_SIZE = 256;
const FINE_TONE_CURVE_LUT_SIZE = 4096;

const inTextureOrder = ({ red, green, blue, master }: ToneCurveChannelPoints) => [red, green, blue, master];

function buildToneCurveLutValues(curve: ToneCurvePoints): Uint8Array {
  const outputAt = curveFunction(curve);
  return Uint8Array.from({ length: TONE_CURVE_LUT_SIZE }, (_, x) => clampToneCurveValue(outputAt(x)));
}

/** 256 entries of four bytes. */
export function buildToneCurveLutData(curves: ToneCurveChannelPoints): Uint8Array {
  const data = new Uint8Array(TONE_CURVE_LUT_SIZE * 4);
  for (const [channel, curve] of inTextureOrder(curves).entries())
    for (const [x, value] of buildToneCurveLutValues(curve).entries()) data[x * 4 + channel] = value;
  return data;
}

/** Whether bytes would be too coarse for one of the curves. */
export const needsFineToneCurveLut = (curves: ToneCurveChannelPoints) =>
  inTextureOrder(curves).some(isPointForm);

/** 4096 entries of four numbers from 0 to 1. */
export function buildFineToneCurveLutData(curves: ToneCurveChannelPoints): Float32Array {
  const data = new Float32Array(FINE_TONE_CURVE_LUT_SIZE * 4);
  for (const [channel, curve] of inTextureOrder(curves).entries()) {
    const outputAt = isPointForm(curve) ? curveFunction(curve) : filteredTable(curve);
    for (let index = 0; index < FINE_TONE_CURVE_LUT_SIZE; index++)
      data[index * 4 + channel] = outputAt((index * 255) / (FINE_TONE_CURVE_LUT_SIZE - 1)) / 255;
  }
  return data;
}

/** What a GPU reads from the curve's byte table, so that a five-value curve looks the same in both tables. */
function filteredTable(curve: ToneCurvePoints): (x: number) => number {
  const table = buildToneCurveLutValues(curve);
  return (x) => {
    const position = clamp((x / 255) * TONE_CURVE_LUT_SIZE - 0.5, 0, 255);
    const index = Math.floor(position);
    const below = table[index] ?? 0;
    return below + ((table[index + 1] ?? below) - below) * (position - index);
  };
}
