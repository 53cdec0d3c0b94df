// From the values that a DNG stores to values in proportion to the light, in the steps that the format prescribes.
import { clamp, range } from 'es-toolkit';
import { readToneSteps } from './opcodes.ts';
import type { PackedPicture } from './picture.ts';

export interface ToneCurves {
  /** After so many rows and columns, the same curves come again. */
  rows: number;
  columns: number;
  /** For one place after another, a curve for each channel, from 16 bits to 16 bits. */
  tables: Uint16Array[];
}

const LINEARIZATION_TABLE = 50712;
const BLACK_REPEAT = 50713;
const BLACK_LEVEL = 50714;
const WHITE_LEVEL = 50717;

const FULL = 65_535;
/** The largest pattern of colours that a sensor has, in pixels. */
const LARGEST_PATTERN = 8;

export const whiteLevelOfFloats = ({ directory }: PackedPicture) => directory.numbersOf(WHITE_LEVEL)[0] || 1;

export function toneCurvesOf(file: Uint8Array, picture: PackedPicture): ToneCurves {
  const { channels, bits, isFloat } = picture;
  const { numbersOf } = picture.directory;
  const table = numbersOf(LINEARIZATION_TABLE);
  const [blackRows = 1, blackColumns = 1] = numbersOf(BLACK_REPEAT);
  const blacks = numbersOf(BLACK_LEVEL);
  const whites = numbersOf(WHITE_LEVEL);
  const usualWhite = isFloat ? 1 : 2 ** bits - 1;
  // The samples are 16 bits by now: floats up to their white level, longer integers without their lowest bits.
  const scale = isFloat ? FULL / whiteLevelOfFloats(picture) : 2 ** Math.min(0, 16 - bits);
  const steps = readToneSteps(file, picture.directory);

  const curveAt = (row: number, column: number, channel: number) => {
    const place = ((row % blackRows) * blackColumns + (column % blackColumns)) * channels + channel;
    const black = scale * (blacks[place] ?? blacks[0] ?? 0);
    const white = scale * (whites[channel] ?? whites[0] ?? usualWhite);
    const ownSteps = steps.filter((step) => step.isFor(row, column, channel));
    return Uint16Array.from({ length: FULL + 1 }, (_, stored) => {
      const value = table.length > 0 ? (table[Math.min(stored, table.length - 1)] ?? 0) : stored;
      const light = clamp((value - black) / (white - black), 0, 1);
      return Math.round(FULL * ownSteps.reduce((each, step) => clamp(step.curve(each), 0, 1), light));
    });
  };

  const rows = Math.min(LARGEST_PATTERN, Math.max(blackRows, ...steps.map((step) => step.rowPitch)));
  const columns = Math.min(LARGEST_PATTERN, Math.max(blackColumns, ...steps.map((step) => step.columnPitch)));
  const places = range(rows).flatMap((row) => range(columns).map((column) => [row, column] as const));
  return {
    rows,
    columns,
    tables: places.flatMap(([row, column]) =>
      range(channels).map((channel) => curveAt(row, column, channel)),
    ),
  };
}
