import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Directory, dataOf, type Exif, numberOf, numbersOf } from '../../containers/index.ts';
import { lensRange } from '../lensName.ts';
import { iso } from './format.ts';
import { readNikonFocusPoint } from './nikonFocusPoint.ts';
import { readNikonLensData } from './nikonLensData.ts';
import { firstOf, mapped, named, number, readAll, type TagReaders, text } from './tagReaders.ts';

/** Each tag has exiftool's name beside it. */
const TAGS = {
  whiteBalance: mapped(text(0x0005), inLowerCase), // WhiteBalance
  focusMode: mapped(text(0x0007), inLowerCase), // FocusMode
  iso: firstOf(mapped(number(0x0002, 1), iso), mapped(number(0x0025), speedOfStep)), // ISO
  serialNumber: firstOf(text(0x001d), text(0x00a0)), // SerialNumber
  profile: mapped(pictureControl, inLowerCase), // PictureControlName
  // CropHiSpeed
  digitalCrop: named(number(0x001b), {
    1: '1.3x Crop',
    2: 'DX Crop',
    3: '5:4 Crop',
    4: '3:2 Crop',
    6: '16:9 Crop',
    8: '2.7x Crop',
    9: 'DX Movie Crop',
    10: '1.3x Movie Crop',
    13: '2.8x Movie Crop',
    14: '1.4x Movie Crop',
    15: '1.5x Movie Crop',
    17: '1:1 Crop',
  }),
  vignetteControl: named(number(0x002a), { 0: 'Off', 1: 'Low', 3: 'Normal', 5: 'High' }), // VignetteControl
  // AutoDistortionControl
  autoDistortionControl: named(number(0x002b, 4), { 0: 'Off', 1: 'On', 2: 'On (underwater)' }),
  lensModel: lens, // LensSpec
  afPoint: readNikonFocusPoint, // AFAreaXPosition and its neighbours
  burstGroupId: burstGroup, // BurstGroupID
  shutterCount: mapped(number(0x00a7), (count) => (count === NO_COUNT ? null : count)), // ShutterCount
  fileNumber, // FileNumber
} satisfies TagReaders;

const PICTURE_CONTROL = 0x0023;
const PICTURE_CONTROL_OF_COMPACT = 0x00bd;
const BURST = 0x0056;
const LENS_TYPE = 0x0083;
const LENS = 0x0084;
const FILE = 0x00b8;

const NO_COUNT = 4294965247;

export function readNikon(note: Directory, exif: Exif): FileMetadata {
  return { ...readAll(TAGS, note, exif), ...readNikonLensData(note, exif) };
}

/** Nikon writes "AUTO1" and "MONOCHROME". What has no vowel, such as HLG, is an abbreviation and stays. */
function inLowerCase(capitals: string): string {
  return capitals
    .replace(/\b([A-Z])([A-Z]+)/g, (word, first: string, rest: string) =>
      /[AEIOUY]/.test(word) ? first + rest.toLowerCase() : word,
    )
    .replace(/\bAf\b/g, 'AF');
}

/** In twelfths of a stop. Only this tag holds the speeds beyond the camera's usual range. */
function speedOfStep(step: number): string | null {
  return step > 0 ? iso(100 * 2 ** (step / 12 - 5)) : null;
}

function pictureControl(note: Directory): string | null {
  const data = dataOf(note, PICTURE_CONTROL) ?? dataOf(note, PICTURE_CONTROL_OF_COMPACT);
  if (!data) return null;
  const start = data.toString('latin1', 0, 2) < '03' ? 4 : 8;
  return (
    data
      .toString('latin1', start, start + 20)
      .replace(/\0.*/s, '')
      .trim() || null
  );
}

/** A number that stands for the first frame of the burst: its card slot, folder, number and kind. */
function burstGroup(note: Directory): number | null {
  const data = dataOf(note, BURST);
  if (!data || data.length < 8) return null;
  return (note.tiff.isLittleEndian ? data.readUInt32LE(4) : data.readUInt32BE(4)) || null;
}

/**
 * The numbers are not always in the byte order of their surroundings. The right order gives a folder from 100 to 999.
 */
function fileNumber(note: Directory): number | null {
  const data = dataOf(note, FILE);
  if (!data || data.length < 10) return null;
  const readings = [
    { folder: data.readUInt16BE(6), file: data.readUInt16BE(8) },
    { folder: data.readUInt16LE(6), file: data.readUInt16LE(8) },
  ];
  return readings.find(({ folder, file }) => folder >= 100 && folder <= 999 && file <= 9999)?.file ?? null;
}

/** The marks of a lens by their bits, in the order in which they are written. */
const LENS_MARKS: [number, string][] = [
  [4, '1'],
  [0, 'MF'],
  [6, 'E'],
  [2, 'G'],
  [1, 'D'],
  [3, 'VR'],
  [7, 'AF-P'],
  [5, 'FT-1'],
];

/** As "18-105mm f/3.5-5.6 G VR". */
function lens(note: Directory): string | null {
  const range = lensRange(numbersOf(note, LENS, 4));
  const bits = numberOf(note, LENS_TYPE) ?? 0;
  const marks = LENS_MARKS.filter(([bit]) => (bits >> bit) & 1).map(([, mark]) => mark);
  // A G lens also counts as D, an E lens as both.
  const lesser = marks.includes('E') ? ['G', 'D'] : marks.includes('G') ? ['D'] : [];
  return range && [range, ...marks.filter((mark) => !lesser.includes(mark))].join(' ');
}
