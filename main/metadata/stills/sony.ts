import type { AfPoint, FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Directory, dataOf, type Exif, numbersOf, textOf } from '../../containers/index.ts';
import { lensRange } from '../lensName.ts';
import { focusPoint } from './focusPoint.ts';
import { firstOf, named, number, readAll, type TagReaders, text } from './tagReaders.ts';

const CORRECTION = { 0: 'Off', 2: 'Auto' };

/** Each tag has exiftool's name beside it. */
const TAGS = {
  lensModel: lens, // LensSpec
  whiteBalance: firstOf(
    // WhiteBalance
    named(number(0x0115), {
      0: 'Auto',
      1: 'Color Temperature/Color Filter',
      16: 'Daylight',
      32: 'Cloudy',
      48: 'Shade',
      64: 'Tungsten',
      80: 'Flash',
      96: 'Fluorescent',
      112: 'Custom',
      128: 'Underwater',
    }),
    named(number(0xb054), {
      0: 'Auto',
      4: 'Custom',
      5: 'Daylight',
      6: 'Cloudy',
      7: 'Cool White Fluorescent',
      8: 'Day White Fluorescent',
      9: 'Daylight Fluorescent',
      10: 'Incandescent2',
      11: 'Warm White Fluorescent',
      14: 'Incandescent',
      15: 'Flash',
      17: 'Underwater 1 (Blue Water)',
      18: 'Underwater 2 (Green Water)',
      19: 'Underwater Auto',
    }),
  ),
  focusMode: firstOf(
    // FocusMode; compact cameras write 0 whatever they do
    named(number(0x201b), { 2: 'AF-S', 3: 'AF-C', 4: 'AF-A', 6: 'DMF', 7: 'AF-D' }),
    manualFocus,
    named(number(0xb042), { 1: 'AF-S', 2: 'AF-C' }),
    named(olderFocusMode, { 0: 'Manual', 1: 'AF-S', 2: 'AF-C', 3: 'AF-A', 4: 'DMF' }),
  ),
  afPoint: focusLocation, // FocusLocation, FocusFrameSize
  profile: firstOf(
    // CreativeStyle
    named(text(0xb020), {
      AdobeRGB: 'Adobe RGB',
      Autumnleaves: 'Autumn Leaves',
      BW: 'B&W',
      Clear: 'Clear',
      Deep: 'Deep',
      FL: 'FL',
      IN: 'IN',
      Landscape: 'Landscape',
      Light: 'Light',
      Neutral: 'Neutral',
      Nightview: 'Night View/Portrait',
      Portrait: 'Portrait',
      Real: 'Real',
      SH: 'SH',
      Sepia: 'Sepia',
      Standard: 'Standard',
      Sunset: 'Sunset',
      VV2: 'Vivid 2',
      Vivid: 'Vivid',
    }),
    // ColorMode
    named(number(0xb029), {
      0: 'Standard',
      1: 'Vivid',
      2: 'Portrait',
      3: 'Landscape',
      4: 'Sunset',
      5: 'Night View/Portrait',
      6: 'B&W',
      7: 'Adobe RGB',
      12: 'Neutral',
      13: 'Clear',
      14: 'Deep',
      15: 'Light',
      16: 'Autumn Leaves',
      17: 'Sepia',
      18: 'FL',
      19: 'Vivid 2',
      20: 'IN',
      21: 'SH',
      100: 'Neutral',
      101: 'Clear',
      102: 'Deep',
      103: 'Light',
      104: 'Night View',
      105: 'Autumn Leaves',
    }),
  ),
  vignetteControl: named(number(0x2011), CORRECTION), // VignettingCorrection
  chromaticAberrationCorrection: named(number(0x2012), CORRECTION), // LateralChromaticAberration
  distortionCorrection: named(number(0x2013), CORRECTION), // DistortionCorrectionSetting
} satisfies TagReaders;

const CAMERA_SETTINGS = 0x0114;
/** The index of the focus mode among the settings' 16-bit numbers. */
const FOCUS_MODE = 0x4d;
const NEWER_FOCUS_MODE = 0x201b;
const FOCUS_LOCATION = 0x2027;
const FOCUS_FRAME = 0x2037;
const LENS = 0xb02a;
const MODEL = 0x0110;

export const readSony = (note: Directory, exif: Exif): FileMetadata => readAll(TAGS, note, exif);

function manualFocus(note: Directory, { image }: Exif): string | null {
  const isCompact = textOf(image, MODEL)?.startsWith('DSC-');
  return numbersOf(note, NEWER_FOCUS_MODE, 1)[0] === 0 && !isCompact ? 'Manual' : null;
}

/** Cameras with a mirror keep their settings in one record, whose length identifies its kind. */
function olderFocusMode(note: Directory): number | null {
  const settings = dataOf(note, CAMERA_SETTINGS);
  return settings && [280, 332, 364].includes(settings.length) ? settings.readUInt16BE(FOCUS_MODE * 2) : null;
}

function focusLocation(note: Directory): AfPoint | null {
  const [width = 0, height = 0, x = 0, y = 0] = numbersOf(note, FOCUS_LOCATION, 4);
  const frame = dataOf(note, FOCUS_FRAME);
  if (!frame || frame.length < 6) return focusPoint([width, height], [x, y], []);
  // Without focus the camera names the centre.
  const hasFocused = frame.readUInt16LE(4) !== 0;
  const box = [frame.readUInt16LE(0), frame.readUInt16LE(2)];
  return hasFocused ? focusPoint([width, height], [x, y], box) : null;
}

/** What stands before and behind the range of a lens, by the bits of its first and its last byte. */
const PREFIXES: [number, Record<number, string>][] = [
  [0x0300, { 256: 'DT', 512: 'FE', 768: 'E' }],
  [0x4000, { 16384: 'PZ' }],
];
const SUFFIXES: [number, Record<number, string>][] = [
  [0x00e0, { 32: 'STF', 64: 'Reflex', 96: 'Macro', 128: 'Fisheye' }],
  [0x000c, { 4: 'ZA', 8: 'G' }],
  [0x0003, { 1: 'SSM', 2: 'SAM' }],
  [0x8000, { 32768: 'OSS' }],
  [0x2000, { 8192: 'LE' }],
  [0x0800, { 2048: 'II' }],
];

/** As "DT 55-200mm F4-5.6 SAM". The digits of each number are stored one by one. */
function lens(note: Directory): string | null {
  const data = dataOf(note, LENS);
  if (data?.length !== 8) return null;
  const digits = (start: number, end: number) => Number(data.toString('hex', start, end));
  const range = lensRange([
    digits(1, 3),
    digits(3, 5),
    fNumber(data.readUInt8(5)),
    fNumber(data.readUInt8(6)),
  ]);
  if (!range) return null;
  const flags = data.readUInt8(0) * 256 + data.readUInt8(7);
  const marks = (list: typeof PREFIXES) => list.flatMap(([mask, names]) => names[flags & mask] ?? []);
  return [...marks(PREFIXES), range.replace('f/', 'F'), ...marks(SUFFIXES)].join(' ');
}

/** In tenths; the first digit may go beyond 9. */
const fNumber = (stored: number) => ((stored >> 4) * 10 + (stored & 15)) / 10;
