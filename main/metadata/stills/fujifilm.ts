/*
 * Turns the maker note of a Fujifilm camera into fields of the metadata. `TAGS` pairs each field
 * with a reader, and `readFujifilm` has `readAll` run that table over the note. The rest of the
 * Exif data is passed along for the fields that the note alone can't answer: the focus point needs
 * the size of the picture, and the converter lens needs the model and the focal length from the
 * standard tags.
 */
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Directory, type Exif, numberOf, numbersOf, textOf } from '../../containers/index.ts';
import { focusPoint, sizeOfPicture } from './focusPoint.ts';
import { firstOf, mapped, named, number, readAll, type TagReaders } from './tagReaders.ts';

/**
 * Two tags share these names, and which of them is present tells the mode: a 2 reads "Auto
 * (Strong)" from one and "Fixed (Strong)" from the other.
 */
const STRENGTHS = { 1: 'Weak', 2: 'Strong', 3: 'Plus' };

/** Each tag has exiftool's name beside it. */
const TAGS = {
  // WhiteBalance
  whiteBalance: named(number(0x1002), {
    0: 'Auto',
    1: 'Auto (white priority)',
    2: 'Auto (ambiance priority)',
    256: 'Daylight',
    512: 'Cloudy',
    768: 'Daylight Fluorescent',
    769: 'Day White Fluorescent',
    770: 'White Fluorescent',
    771: 'Warm White Fluorescent',
    772: 'Living Room Warm White Fluorescent',
    1024: 'Incandescent',
    1280: 'Flash',
    1536: 'Underwater',
    3840: 'Custom',
    3841: 'Custom2',
    3842: 'Custom3',
    3843: 'Custom4',
    3844: 'Custom5',
    4080: 'Kelvin',
  }),
  focusMode: firstOf(
    named(
      mapped(number(0x102d), (settings) => settings & 15), // FocusMode2
      { 0: 'AF-M', 1: 'AF-S', 2: 'AF-C' },
    ),
    named(number(0x1021), { 0: 'Auto', 1: 'Manual' }), // FocusMode
  ),
  // The note has only the centre, so the empty box makes `focusPoint` fall back to a square of 5%
  // of the width. If the size of the picture is unknown it is 0 x 0, no centre lies inside, and
  // the result is null.
  afPoint: (note, exif) => focusPoint(sizeOfPicture(exif), numbersOf(note, FOCUS_PIXEL, 2), []), // FocusPixel
  profile: firstOf(
    // FilmMode, as the maker calls the films
    named(number(0x1401), {
      0: 'Provia (Standard)',
      256: 'Studio Portrait',
      272: 'Studio Portrait Enhanced Saturation',
      288: 'Astia (Soft)',
      304: 'Studio Portrait Increased Sharpness',
      512: 'Velvia (Vivid)',
      768: 'Studio Portrait Ex',
      1024: 'Velvia (Vivid)',
      1280: 'Pro Neg. Std',
      1281: 'Pro Neg. Hi',
      1536: 'Classic Chrome',
      1792: 'Eterna',
      2048: 'Classic Negative',
      2304: 'Bleach Bypass',
      2560: 'Nostalgic Neg',
      2816: 'Reala Ace',
    }),
    // Saturation: films without colour are no FilmMode
    named(number(0x1003), {
      768: 'Monochrome',
      769: 'Monochrome Red Filter',
      770: 'Monochrome Yellow Filter',
      771: 'Monochrome Green Filter',
      784: 'Sepia',
      1280: 'Acros',
      1281: 'Acros Red Filter',
      1282: 'Acros Yellow Filter',
      1283: 'Acros Green Filter',
    }),
  ),
  // CropMode
  digitalCrop: named(number(0x104d), {
    2: 'Sports Finder Mode',
    4: 'Electronic Shutter 1.25x Crop',
  }),
  embeddedLensCorrectionCropMode: number(0x104d), // CropMode
  fujiDynamicRange: named(number(0x1400), { 1: 'Standard', 3: 'Wide' }), // DynamicRange
  // DynamicRangeSetting
  fujiDynamicRangeSetting: named(number(0x1402), {
    0: 'Auto',
    1: 'Manual',
    256: 'Standard (100%)',
    512: 'Wide1 (230%)',
    513: 'Wide2 (400%)',
    32768: 'Film Simulation',
  }),
  fujiAutoDynamicRange: mapped(number(0x140b), (percent) => `${percent}%`), // AutoDynamicRange
  fujiDRangePriority: firstOf(
    mapped(named(number(0x1444), STRENGTHS), (strength) => `Auto (${strength})`), // DRangePriorityAuto
    mapped(named(number(0x1445), STRENGTHS), (strength) => `Fixed (${strength})`), // DRangePriorityFixed
    named(number(0x1443), { 0: 'Auto', 1: 'Fixed' }), // DRangePriority
  ),
  fujiX100ConversionLens: conversionLens,
} satisfies TagReaders;

/**
 * Constants may stand below the table only because functions read them later, when a note is read.
 * Used directly as a value in `TAGS`, one would be read before it is set, and loading the module
 * would throw.
 */
const FOCUS_PIXEL = 0x1023;
const MODEL = 0x0110;
const FOCAL_LENGTH = 0x920a;

export const readFujifilm = (note: Directory, exif: Exif): FileMetadata => readAll(TAGS, note, exif);

/** The lens of an X100 is fixed; only a converter in front of it changes the focal length. */
function conversionLens(_note: Directory, { image, photo }: Exif): string | null {
  // The beginning of the name is enough, so later models of the series, such as the X100V, match
  // too.
  if (!photo || !textOf(image, MODEL)?.startsWith('X100')) return null;
  // Rounding lets a recorded 18.7 mm match 19. Any other length has no entry and gives null, and
  // so does a missing one, which counts as 0.
  return { 19: 'WCL-X100', 33: 'TCL-X100' }[Math.round(numberOf(photo, FOCAL_LENGTH) ?? 0)] ?? null;
}
