/*
 * Turns a Pentax maker note into common metadata with nothing but a table: a text for the serial
 * number, and lists of names for the coded settings. The tags are looked up in the note's
 * directory itself, not in nested ones as with Olympus.
 */
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { Directory, Exif } from '../../containers/index.ts';
import { named, number, readAll, type TagReaders, text } from './tagReaders.ts';

/**
 * Shared by the three lens corrections, which all sit in the one tag 0x7d and differ only in their
 * place there: 0 for distortion, 1 for chromatic aberration, 2 for vignetting.
 */
const SWITCH = { 0: 'Off', 1: 'On' };

/**
 * Each tag has exiftool's name beside it. The lens is left out: it is only a number in a list that grows with every
 * lens.
 */
const TAGS = {
  serialNumber: text(0x229), // SerialNumber
  // FocusMode
  focusMode: named(number(0x0d), {
    0: 'Normal',
    1: 'Macro',
    2: 'Infinity',
    3: 'Manual',
    4: 'Super Macro',
    5: 'Pan Focus',
    16: 'AF-S (Focus-priority)',
    17: 'AF-C (Focus-priority)',
    18: 'AF-A (Focus-priority)',
    32: 'Contrast-detect (Focus-priority)',
    33: 'Tracking Contrast-detect (Focus-priority)',
    272: 'AF-S (Release-priority)',
    273: 'AF-C (Release-priority)',
    274: 'AF-A (Release-priority)',
    288: 'Contrast-detect (Release-priority)',
  }),
  // WhiteBalance
  whiteBalance: named(number(0x19), {
    0: 'Auto',
    1: 'Daylight',
    2: 'Shade',
    3: 'Fluorescent',
    4: 'Tungsten',
    5: 'Manual',
    6: 'Daylight Fluorescent',
    7: 'Day White Fluorescent',
    8: 'White Fluorescent',
    9: 'Flash',
    10: 'Cloudy',
    11: 'Warm White Fluorescent',
    14: 'Multi Auto',
    15: 'Color Temperature Enhancement',
    17: 'Kelvin',
    65535: 'User-Selected',
  }),
  // ImageTone
  profile: named(number(0x4f), {
    0: 'Natural',
    1: 'Bright',
    2: 'Portrait',
    3: 'Landscape',
    4: 'Vibrant',
    5: 'Monochrome',
    6: 'Muted',
    7: 'Reversal Film',
    8: 'Bleach Bypass',
    9: 'Radiant',
    10: 'Cross Processing',
    11: 'Flat',
  }),
  distortionCorrection: named(number(0x7d, 0), SWITCH), // DistortionCorrection
  chromaticAberrationCorrection: named(number(0x7d, 1), SWITCH), // ChromaticAberrationCorrection
  vignetteControl: named(number(0x7d, 2), SWITCH), // PeripheralIlluminationCorr
} satisfies TagReaders;

/**
 * Keeps the two parameters of the other makers' readers, so that it fits the table in makers.ts,
 * where they are all called alike.
 */
export const readPentax = (note: Directory, exif: Exif): FileMetadata => readAll(TAGS, note, exif);
