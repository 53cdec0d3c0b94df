// Programs that compress a DNG with losses store a tone curve, which suits the eye, and its inverse as a list of steps.
import { range } from 'es-toolkit';
import type { Directory } from '../tiffDirectories.ts';

interface ToneStep {
  /** The step is for one of so many rows and columns. */
  rowPitch: number;
  columnPitch: number;
  isFor(row: number, column: number, channel: number): boolean;
  /** From and to shares of the white level. */
  curve(light: number): number;
}

const STEPS_AFTER_LINEARIZATION = 51009;
const [MAP_TABLE, MAP_POLYNOMIAL] = [7, 8];
const HEADER_BYTES = 16;

/** Big-endian in every file: a count, then for each step its number, a version, flags, its length and its data. */
export function readToneSteps(file: Uint8Array, { findValue }: Directory): ToneStep[] {
  const list = findValue(STEPS_AFTER_LINEARIZATION);
  if (!list || list.offset + list.count > file.length) return [];
  const view = new DataView(file.buffer, file.byteOffset + list.offset, list.count);
  const steps: ToneStep[] = [];
  for (let at = 4; at + HEADER_BYTES <= view.byteLength; ) {
    const [number, length] = [view.getUint32(at), view.getUint32(at + 12)];
    const data = new DataView(view.buffer, view.byteOffset + at + HEADER_BYTES, length);
    if (number === MAP_TABLE) steps.push(stepOf(data, tableIn(data)));
    if (number === MAP_POLYNOMIAL) steps.push(stepOf(data, polynomialIn(data)));
    at += HEADER_BYTES + length;
  }
  return steps;
}

/** The data are an area, which is always the whole picture, then the channels and the pitches, then the curve. */
function stepOf(data: DataView, curve: ToneStep['curve']): ToneStep {
  const [top = 0, left = 0, , , firstChannel = 0, channels = 1, rowPitch = 1, columnPitch = 1] = range(8).map(
    (index) => data.getUint32(4 * index),
  );
  return {
    rowPitch,
    columnPitch,
    curve,
    isFor: (row, column, channel) =>
      (row - top) % rowPitch === 0 &&
      (column - left) % columnPitch === 0 &&
      channel >= firstChannel &&
      channel < firstChannel + channels,
  };
}

const CURVE_AT = 32;

function tableIn(data: DataView): ToneStep['curve'] {
  const last = data.getUint32(CURVE_AT) - 1;
  return (light) => data.getUint16(CURVE_AT + 4 + 2 * Math.min(Math.round(light * 65_535), last)) / 65_535;
}

function polynomialIn(data: DataView): ToneStep['curve'] {
  const degree = data.getUint32(CURVE_AT);
  const factors = range(degree + 1).map((power) => data.getFloat64(CURVE_AT + 4 + 8 * power));
  return (light) => factors.reduceRight((sum, factor) => sum * light + factor, 0);
}
