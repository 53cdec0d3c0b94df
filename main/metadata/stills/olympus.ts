/*
 * Turns an Olympus maker note into common metadata by running a table of readers over it. The
 * values lie in directories nested inside the note, so each entry first names its directory and
 * then the tag within it. Coded settings become names through the lists in the table, while the
 * focus distance and the AF point are worked out by the two functions at the end.
 */
import type { AfPoint, FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Directory, dataOf, type Exif, numbersOf } from '../../containers/index.ts';
import { focusPoint, sizeOfPicture } from './focusPoint.ts';
import { metres } from './format.ts';
import { named, number, readAll, type TagReaders, text, within } from './tagReaders.ts';

const EQUIPMENT = 0x2010;
const CAMERA_SETTINGS = 0x2020;
const FOCUS_INFO = 0x2050;

/** Each tag has exiftool's name beside it. */
const TAGS = {
  serialNumber: within(EQUIPMENT, text(0x101)), // SerialNumber
  lensModel: within(EQUIPMENT, text(0x203)), // LensModel
  lensSerialNumber: within(EQUIPMENT, text(0x202)), // LensSerialNumber
  focusMode: within(
    CAMERA_SETTINGS,
    // FocusMode
    named(number(0x301), {
      0: 'Single AF',
      1: 'Sequential shooting AF',
      2: 'Continuous AF',
      3: 'Multi AF',
      4: 'Face Detect',
      10: 'MF',
    }),
  ),
  whiteBalance: within(
    CAMERA_SETTINGS,
    // WhiteBalance2
    named(number(0x500), {
      0: 'Auto',
      1: 'Auto (Keep Warm Color Off)',
      16: '7500K (Fine Weather with Shade)',
      17: '6000K (Cloudy)',
      18: '5300K (Fine Weather)',
      20: '3000K (Tungsten light)',
      21: '3600K (Tungsten light-like)',
      22: 'Auto Setup',
      23: '5500K (Flash)',
      33: '6600K (Daylight fluorescent)',
      34: '4500K (Neutral white fluorescent)',
      35: '4000K (Cool white fluorescent)',
      36: 'White Fluorescent',
      48: '3600K (Tungsten light-like)',
      67: 'Underwater',
      256: 'One Touch WB 1',
      257: 'One Touch WB 2',
      258: 'One Touch WB 3',
      259: 'One Touch WB 4',
      512: 'Custom WB 1',
      513: 'Custom WB 2',
      514: 'Custom WB 3',
      515: 'Custom WB 4',
    }),
  ),
  profile: within(
    CAMERA_SETTINGS,
    // PictureMode
    named(number(0x520), {
      1: 'Vivid',
      2: 'Natural',
      3: 'Muted',
      4: 'Portrait',
      5: 'i-Enhance',
      6: 'e-Portrait',
      7: 'Color Creator',
      9: 'Color Profile 1',
      10: 'Color Profile 2',
      11: 'Color Profile 3',
      12: 'Monochrome Profile 1',
      13: 'Monochrome Profile 2',
      14: 'Monochrome Profile 3',
      256: 'Monotone',
      512: 'Sepia',
    }),
  ),
  distortionCorrection: within(CAMERA_SETTINGS, named(number(0x50b), { 0: 'Off', 1: 'On' })), // DistortionCorrection
  focusDistance: within(FOCUS_INFO, focusDistance), // FocusDistance
  afPoint: within(CAMERA_SETTINGS, selectedPoint), // AFPointSelected
} satisfies TagReaders;

/**
 * DISTANCE and POINT share a number but not a directory: the first is looked up in FOCUS_INFO, the
 * second in CAMERA_SETTINGS. Both may stand below TAGS because the functions read them only when
 * called.
 */
const DISTANCE = 0x305;
const POINT = 0x305;

export const readOlympus = (note: Directory, exif: Exif): FileMetadata => readAll(TAGS, note, exif);

/** A pair of numbers, of which only the first is known: millimetres. */
function focusDistance(focusInfo: Directory): string | null {
  const data = dataOf(focusInfo, DISTANCE);
  // Reading 32 bits from fewer than four bytes would throw, so a short value counts as missing.
  if (!data || data.length < 4) return null;
  // Only the first number is read, in the byte order of the TIFF structure that the note belongs
  // to.
  const distance = focusInfo.tiff.isLittleEndian ? data.readUInt32LE() : data.readUInt32BE();
  // Zero and the largest 32-bit number both count as infinity. Otherwise 2500 millimetres become
  // 2.5 before metres formats them.
  return distance === 0 || distance === 0xffffffff ? 'inf' : metres(distance / 1000);
}

/** Stored in parts of the image, behind a number of unknown meaning. */
function selectedPoint(settings: Directory, exif: Exif): AfPoint | null {
  const [width, height] = sizeOfPicture(exif);
  // The first of the three numbers is skipped. Absent coordinates become 0, so a missing tag still
  // reaches focusPoint, as the point 0, 0.
  const [, x = 0, y = 0] = numbersOf(settings, POINT, 3);
  // With 0.5 and 0.25 in a picture of 4000 by 3000, the point is 2000, 750. The empty list stands
  // for the size of the box, which isn't read here.
  return focusPoint([width, height], [Math.round(x * width), Math.round(y * height)], []);
}
