// The sensor data of a DNG, where LibRaw can't unpack them or would get their brightness wrong.
import type { Rectangle } from '../../../common/base/rectangle.ts';
import { COMPRESSION, type TiffPicture, tiffPictureOf } from '../../../common/decoding/tiffPicture.ts';
import { type Directory, directoriesOf } from '../tiffDirectories.ts';

export interface PackedPicture extends TiffPicture {
  directory: Directory;
  /** In how many fields the rows and the columns are stored. */
  rowFields: number;
  columnFields: number;
  /** The part of the sensor that is picture. */
  active: Rectangle;
}

const KIND = 254;
const PHOTOMETRIC = 262;
const ACTIVE_AREA = 50829;
const ROW_INTERLEAVE = 50975;
const COLUMN_INTERLEAVE = 52547;

/** A colour filter array, and the same with its colours interpolated. */
export const SENSOR_DATA = [32803, 34892];

/** An enhanced picture is what a program has made of the main one to take its place, such as by removing noise. */
const [MAIN_PICTURE, SMALLER_PICTURE, ENHANCED_PICTURE] = [0, 1, 16];

const hasSensorData = ({ numbersOf }: Directory) => SENSOR_DATA.includes(numbersOf(PHOTOMETRIC)[0] ?? 0);
const kindOf = ({ numbersOf }: Directory) => numbersOf(KIND)[0] ?? MAIN_PICTURE;

/** The directory of the picture that LibRaw develops. */
export const mainPictureOf = (file: Uint8Array): Directory | undefined =>
  directoriesOf(file).find((each) => hasSensorData(each) && kindOf(each) === MAIN_PICTURE);

/** Makes the enhanced picture the main one, since LibRaw takes no other. Changes the file in memory. */
export function preferEnhancedPicture(file: Uint8Array): void {
  const pictures = directoriesOf(file).filter(hasSensorData);
  const enhanced = pictures.find((directory) => kindOf(directory) === ENHANCED_PICTURE);
  if (!enhanced) return;
  const view = new DataView(file.buffer, file.byteOffset, file.length);
  for (const { findValue, isLittleEndian, pointer } of pictures) {
    const kind = findValue(KIND);
    const isChosen = pointer === enhanced.pointer;
    if (kind) view.setUint32(kind.offset, isChosen ? MAIN_PICTURE : SMALLER_PICTURE, isLittleEndian);
  }
}

/** Null when LibRaw can unpack the picture itself. */
export function packedPictureOf(file: Uint8Array): PackedPicture | null {
  const directory = mainPictureOf(file);
  if (!directory) return null;
  const { numbersOf } = directory;
  const picture = tiffPictureOf(numbersOf);
  const { width, height, compression } = picture;
  const isPacked = compression === COMPRESSION.jpegXl || COMPRESSION.deflate.includes(compression);
  // LibRaw takes the brightest of uncompressed floats for white: a lamp would darken everything else.
  const isPlainFloat = picture.isFloat && compression === COMPRESSION.none;
  if (picture.isInPlanes || !(isPacked || isPlainFloat)) return null;

  const [top = 0, left = 0, bottom = height, right = width] = numbersOf(ACTIVE_AREA);
  return {
    ...picture,
    directory,
    rowFields: numbersOf(ROW_INTERLEAVE)[0] ?? 1,
    columnFields: numbersOf(COLUMN_INTERLEAVE)[0] ?? 1,
    active: { x: left, y: top, w: right - left, h: bottom - top },
  };
}
