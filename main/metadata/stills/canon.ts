import type { AfPoint, FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Directory, type Exif, numbersOf, textOf } from '../../containers/index.ts';
import { lensRange } from '../lensName.ts';
import { focusPoint } from './focusPoint.ts';
import { iso } from './format.ts';
import { firstOf, mapped, named, number, readAll, type TagReaders, text } from './tagReaders.ts';

const SWITCH = { 0: 'Off', 1: 'On' };

/** Each tag has exiftool's name beside it. Most tags hold a row of numbers, of which each has a name of its own. */
const TAGS = {
  firmware: mapped(text(0x07), (version) => version.replace(/^Firmware (Version )?/, '')), // CanonFirmwareVersion
  serialNumber: mapped(number(0x0c), (serial) => String(serial).padStart(10, '0')), // SerialNumber
  lensModel: firstOf(text(0x95), focalRange), // LensModel, MinFocalLength and MaxFocalLength
  iso: firstOf(mapped(number(0x01, 16), chosenSpeed), measuredSpeed), // CameraISO, BaseISO and AutoISO
  // WhiteBalance
  whiteBalance: named(number(0x04, 7), {
    0: 'Auto',
    1: 'Daylight',
    2: 'Cloudy',
    3: 'Tungsten',
    4: 'Fluorescent',
    5: 'Flash',
    6: 'Custom',
    7: 'Black & White',
    8: 'Shade',
    9: 'Manual Temperature (Kelvin)',
    10: 'PC Set1',
    11: 'PC Set2',
    12: 'PC Set3',
    14: 'Daylight Fluorescent',
    15: 'Custom 1',
    16: 'Custom 2',
    17: 'Underwater',
    18: 'Custom 3',
    19: 'Custom 4',
    20: 'PC Set4',
    21: 'PC Set5',
    23: 'Auto (ambience priority)',
  }),
  // FocusMode
  focusMode: named(number(0x01, 7), {
    0: 'One-shot AF',
    1: 'AI Servo AF',
    2: 'AI Focus AF',
    3: 'Manual Focus',
    4: 'Single',
    5: 'Continuous',
    6: 'Manual Focus',
    16: 'Pan Focus',
    256: 'AF + MF',
    257: 'Live View',
    512: 'Movie Snap Focus',
    519: 'Movie Servo AF',
  }),
  focusDistance: firstOf(mapped(number(0x93, 20), distance), mapped(number(0x04, 19), distance)), // FocusDistanceUpper
  afPoint: firstOf(newerFocusPoint, olderFocusPoint), // AFAreaXPositions and their neighbours
  // PictureStyle
  profile: named(number(0xa0, 10), {
    1: 'Standard',
    2: 'Portrait',
    3: 'High Saturation',
    4: 'Adobe RGB',
    5: 'Low Saturation',
    6: 'CM Set 1',
    7: 'CM Set 2',
    33: 'User Def. 1',
    34: 'User Def. 2',
    35: 'User Def. 3',
    65: 'PC 1',
    66: 'PC 2',
    67: 'PC 3',
    129: 'Standard',
    130: 'Portrait',
    131: 'Landscape',
    132: 'Neutral',
    133: 'Faithful',
    134: 'Monochrome',
    135: 'Auto',
    136: 'Fine Detail',
  }),
  vignetteControl: named(number(0x4016, 5), SWITCH), // PeripheralLightingSetting
  chromaticAberrationCorrection: named(number(0x4016, 6), SWITCH), // ChromaticAberrationSetting
  distortionCorrection: named(number(0x4016, 7), SWITCH), // DistortionCorrectionSetting
  digitalLensOptimizer: named(number(0x4016, 9), SWITCH), // DigitalLensOptimizerSetting
} satisfies TagReaders;

const CAMERA_SETTINGS = 0x01;
const SHOT_INFO = 0x04;
const FOCUS_POINTS = 0x12;
const NEWER_FOCUS_POINTS = [0x26, 0x3c];
const MODEL = 0x0110;

export const readCanon = (note: Directory, exif: Exif): FileMetadata => readAll(TAGS, note, exif);

/** In centimetres; the highest number that fits means infinity. */
function distance(centimetres: number): string | null {
  if (centimetres === 0) return null;
  return centimetres === 65535 ? 'inf' : `${centimetres / 100} m`;
}

/** The speed itself behind a flag, or the number of a step. Null for automatic. */
function chosenSpeed(setting: number): string | null {
  if (setting & 0x4000) return setting === 0x7fff ? null : iso(setting & 0x3fff);
  return setting >= 16 && setting <= 20 ? iso(50 * 2 ** (setting - 16)) : null;
}

/** A base and what the automatic has added, both in 32nds of a stop. */
function measuredSpeed(note: Directory): string | null {
  const [, added = 0, base = 0] = numbersOf(note, SHOT_INFO, 3).map(signed);
  const stops = (base + added) / 32;
  return base > 0 && stops < 20 ? iso((100 / 32) * 2 ** stops) : null;
}

const SHORTEST_LENS_MM = 2;

function focalRange(note: Directory): string | null {
  const [longest = 0, shortest = 0, unitsPerMillimetre = 1] = numbersOf(note, CAMERA_SETTINGS, 26).slice(23);
  const unit = unitsPerMillimetre || 1;
  // Damaged notes have smaller numbers there than any lens of Canon.
  return shortest / unit < SHORTEST_LENS_MM ? null : lensRange([shortest / unit, longest / unit]);
}

const AREA_MODES: Record<number, string> = {
  0: 'Off (Manual Focus)',
  1: 'AF Point Expansion (surround)',
  2: 'Single-point AF',
  4: 'Auto',
  5: 'Face Detect AF',
  6: 'Face + Tracking',
  7: 'Zone AF',
  8: 'AF Point Expansion (4 point)',
  9: 'Spot AF',
  10: 'AF Point Expansion (8 point)',
  11: 'Flexizone Multi (49 point)',
  12: 'Flexizone Multi (9 point)',
  13: 'Flexizone Single',
  14: 'Large Zone AF',
};

/** Rows of numbers, one for each point, as many as the header states. */
function newerFocusPoint(note: Directory, exif: Exif): AfPoint | null {
  const numbers = NEWER_FOCUS_POINTS.map((tag) => numbersOf(note, tag)).find((found) => found.length > 8);
  if (!numbers) return null;
  const [, mode = 0, count = 0] = numbers;
  const row = (index: number) => numbers.slice(8 + index * count, 8 + (index + 1) * count);
  const point = pointInFocus(numbers.slice(8 + 4 * count), count);
  const box = [row(0)[point] ?? 0, row(1)[point] ?? 0];
  return pointAt(exif, numbers.slice(6, 8), [row(2)[point], row(3)[point]], box, AREA_MODES[mode]);
}

/** All points have the same size. */
function olderFocusPoint(note: Directory, exif: Exif): AfPoint | null {
  const numbers = numbersOf(note, FOCUS_POINTS);
  const count = numbers[0] ?? 0;
  const row = (index: number) => numbers.slice(8 + index * count, 8 + (index + 1) * count);
  const point = pointInFocus(numbers.slice(8 + 2 * count), count);
  return pointAt(exif, numbers.slice(4, 6), [row(0)[point], row(1)[point]], numbers.slice(6, 8));
}

/** The first of the points in focus, else of those selected: each is one bit, the latter follow the former. */
function pointInFocus(bits: number[], count: number): number {
  const words = Math.ceil(count / 16);
  for (const each of [bits.slice(0, words), bits.slice(words, 2 * words)]) {
    const word = each.findIndex((value) => value !== 0);
    if (word >= 0) return word * 16 + 31 - Math.clz32((each[word] ?? 0) & -(each[word] ?? 0));
  }
  return -1;
}

/** Canon counts from the centre of the image, EOS cameras upwards. */
function pointAt(
  { image }: Exif,
  [width = 0, height = 0]: number[],
  [right, down]: (number | undefined)[],
  box: number[],
  areaMode?: string,
): AfPoint | null {
  if (right === undefined || down === undefined) return null;
  const upwards = textOf(image, MODEL)?.includes('EOS') ? -1 : 1;
  const centre = [width / 2 + signed(right), height / 2 + upwards * signed(down)];
  return focusPoint([width, height], centre, box, areaMode);
}

const signed = (short: number) => (short > 32767 ? short - 65536 : short);
