/*
 * Reads the maker notes of Panasonic and Leica, which share one table of tags. A Leica note goes
 * through that table first and then through a short one with Leica's own numbers, whose results
 * are laid over the first. The focus area is the one value that also needs the size of the
 * picture, since it is stored in fractions.
 */
import type { AfPoint, FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Directory, type Exif, numbersOf } from '../../containers/index.ts';
import { focusPoint, sizeOfPicture } from './focusPoint.ts';
import { firstOf, named, number, readAll, type TagReaders, text } from './tagReaders.ts';

/** Each tag has exiftool's name beside it. */
const TAGS = {
  lensModel: text(0x51), // LensType
  lensSerialNumber: text(0x52), // LensSerialNumber
  // WhiteBalance
  whiteBalance: named(number(0x03), {
    1: 'Auto',
    2: 'Daylight',
    3: 'Cloudy',
    4: 'Incandescent',
    5: 'Manual',
    8: 'Flash',
    10: 'Black & White',
    11: 'Manual 2',
    12: 'Shade',
    13: 'Kelvin',
    14: 'Manual 3',
    15: 'Manual 4',
    19: 'Auto (cool)',
  }),
  // FocusMode
  focusMode: named(number(0x07), {
    1: 'Auto',
    2: 'Manual',
    4: 'Auto, Focus button',
    5: 'Auto, Continuous',
    6: 'AF-S',
    7: 'AF-C',
    8: 'AF-F',
  }),
  afPoint: focusPosition, // AFPointPosition, AFAreaSize
  profile: firstOf(
    // PhotoStyle
    named(number(0x89), {
      0: 'Auto',
      1: 'Standard or Custom',
      2: 'Vivid',
      3: 'Natural',
      4: 'Monochrome',
      5: 'Scenery',
      6: 'Portrait',
      8: 'Cinelike D',
      9: 'Cinelike V',
      11: 'L. Monochrome',
      12: 'Like709',
      15: 'L. Monochrome D',
      17: 'V-Log',
      18: 'Cinelike D2',
    }),
    // FilmMode
    named(number(0x42), {
      1: 'Standard (color)',
      2: 'Dynamic (color)',
      3: 'Nature (color)',
      4: 'Smooth (color)',
      5: 'Standard (B&W)',
      6: 'Dynamic (B&W)',
      7: 'Smooth (B&W)',
      10: 'Nostalgic',
      11: 'Vibrant',
    }),
  ),
} satisfies TagReaders;

/** Leica's own cameras use higher numbers; those that Panasonic builds for Leica use Panasonic's. */
const LEICA_TAGS = {
  lensModel: text(0x0303), // LensType
  profile: text(0x0412), // FilmMode
} satisfies TagReaders;

const FOCUS_POSITION = 0x4d;
const FOCUS_SIZE = 0xde;

export const readPanasonic = (note: Directory, exif: Exif): FileMetadata => readAll(TAGS, note, exif);

/**
 * The order matters: for a key that both results hold, the later one wins. A key that the second
 * result leaves out keeps the value found under Panasonic's number.
 */
export const readLeica = (note: Directory, exif: Exif): FileMetadata => ({
  ...readPanasonic(note, exif),
  ...readAll(LEICA_TAGS, note, exif),
});

/** Stored in parts of the image. */
function focusPosition(note: Directory, exif: Exif): AfPoint | null {
  const [width, height] = sizeOfPicture(exif);
  // Serves both the position and the size, as each is a pair of fractions, across and then down.
  // In a picture of 6000 by 4000, 0.5 and 0.25 become 3000 and 1000. A missing part counts as 0.
  const inPixels = (parts: number[]) => [
    Math.round((parts[0] ?? 0) * width),
    Math.round((parts[1] ?? 0) * height),
  ];
  // The order is the size of the picture, the centre of the box and the size of the box, all in
  // pixels.
  return focusPoint(
    [width, height],
    inPixels(numbersOf(note, FOCUS_POSITION, 2)),
    inPixels(numbersOf(note, FOCUS_SIZE, 2)),
  );
}
