// The Exif data of a picture that we rendered, which comes from its encoder without any.

import { compact } from 'es-toolkit';
import { isFiniteNumber } from '../../../common/base/numbers.ts';
import type { ExifSourceMetadata } from '../../../common/export/exportFile.ts';
import { EXPORT_SOFTWARE } from '../../../common/export/software.ts';
import { buildExifPayload } from './exifPayload.ts';
import { parseExifCreationTime } from './exifTime.ts';
import {
  coordinateToRationals,
  encodeUserComment,
  parseAperture,
  parseExposureTime,
  parseFocalLength,
  parseIso,
  parseWholeFocalLength,
} from './exifValues.ts';
import { inferLensMake, parseLensSpecification } from './lensName.ts';
import {
  asciiEntry,
  byteEntry,
  longEntry,
  rationalEntry,
  shortEntry,
  undefinedEntry,
} from './tiffEntries.ts';

/**
 * The last group belongs to the GPS directory, where numbering starts again from 0, so these
 * numbers mean something only together with their directory. Entries may be listed in any order,
 * because serializeIfd sorts them by tag.
 */
export const TAG = {
  Make: 0x010f,
  Model: 0x0110,
  Orientation: 0x0112,
  XResolution: 0x011a,
  YResolution: 0x011b,
  ResolutionUnit: 0x0128,
  Software: 0x0131,
  DateTime: 0x0132,
  YCbCrPositioning: 0x0213,

  ExposureTime: 0x829a,
  FNumber: 0x829d,
  ISOSpeedRatings: 0x8827,
  ExifVersion: 0x9000,
  DateTimeOriginal: 0x9003,
  DateTimeDigitized: 0x9004,
  OffsetTime: 0x9010,
  OffsetTimeOriginal: 0x9011,
  OffsetTimeDigitized: 0x9012,
  ComponentsConfiguration: 0x9101,
  FocalLength: 0x920a,
  UserComment: 0x9286,
  SubSecTimeOriginal: 0x9291,
  SubSecTimeDigitized: 0x9292,
  FlashpixVersion: 0xa000,
  ColorSpace: 0xa001,
  PixelXDimension: 0xa002,
  PixelYDimension: 0xa003,
  FocalLengthIn35mmFilm: 0xa405,
  BodySerialNumber: 0xa431,
  LensSpecification: 0xa432,
  LensMake: 0xa433,
  LensModel: 0xa434,
  LensSerialNumber: 0xa435,

  GPSVersionID: 0,
  GPSLatitudeRef: 1,
  GPSLatitude: 2,
  GPSLongitudeRef: 3,
  GPSLongitude: 4,
};

const CENTRED = 1;
const INCHES = 2;
/** The standard wants a resolution in every JPEG, and this one where none is known. */
const PIXELS_PER_INCH = 72;
const COLOR_SPACE = { srgb: 1, uncalibrated: 0xffff };

/**
 * The size is that of the rendered picture and is not taken from the source's metadata.
 */
interface RenderedPicture {
  width: number;
  height: number;
  isHLG?: boolean;
  software?: string;
  userComment?: string;
}

/** Begins with the Exif identifier, as a JPEG segment and a HEIF item both want it. */
export function exifOfPicture(meta: ExifSourceMetadata, picture: RenderedPicture): Buffer {
  // The three lists become the image, photo and GPS directories. A builder may put false or null
  // where it has nothing to write, and compact drops these before the layout is measured. An empty
  // position list makes buildExifPayload omit the GPS directory and its pointer.
  return buildExifPayload(
    compact(imageEntries(meta, picture)),
    compact([
      ...formatEntries(picture),
      ...exposureEntries(meta),
      ...timeEntries(meta),
      ...lensEntries(meta),
    ]),
    compact(positionEntries(meta)),
  );
}

function imageEntries(meta: ExifSourceMetadata, { software = EXPORT_SOFTWARE }: RenderedPicture) {
  // A missing orientation becomes 0, which fails the range check below, so the tag is left out.
  // Only 1 to 8 are defined by Exif.
  const orientation = meta.orientation ?? 0;
  return [
    asciiEntry(TAG.Make, meta.cameraMake),
    asciiEntry(TAG.Model, meta.cameraModel),
    orientation >= 1 && orientation <= 8 && shortEntry(TAG.Orientation, orientation),
    rationalEntry(TAG.XResolution, [[PIXELS_PER_INCH, 1]]),
    rationalEntry(TAG.YResolution, [[PIXELS_PER_INCH, 1]]),
    shortEntry(TAG.ResolutionUnit, INCHES),
    asciiEntry(TAG.Software, software),
    asciiEntry(TAG.DateTime, parseExifCreationTime(meta.creationTime)?.dateTime),
    shortEntry(TAG.YCbCrPositioning, CENTRED),
  ];
}

/**
 * An HLG picture is marked as uncalibrated, because calling it sRGB would make readers show wrong
 * colours. An empty user comment gets no entry.
 */
const formatEntries = ({ width, height, isHLG, userComment }: RenderedPicture) => [
  undefinedEntry(TAG.ExifVersion, Buffer.from('0232')),
  undefinedEntry(TAG.ComponentsConfiguration, Buffer.from([1, 2, 3, 0])),
  undefinedEntry(TAG.FlashpixVersion, Buffer.from('0100')),
  shortEntry(TAG.ColorSpace, isHLG ? COLOR_SPACE.uncalibrated : COLOR_SPACE.srgb),
  longEntry(TAG.PixelXDimension, width),
  longEntry(TAG.PixelYDimension, height),
  userComment ? undefinedEntry(TAG.UserComment, encodeUserComment(userComment)) : null,
];

/**
 * The metadata hold texts, which the parsers turn into numbers: "1/250" stays 1/250, "f/2.8"
 * becomes 28/10 and "24 mm" becomes 24/1. The 35 mm equivalent is rounded, since its tag takes a
 * whole number.
 */
const exposureEntries = (meta: ExifSourceMetadata) => [
  rationalEntry(TAG.ExposureTime, [parseExposureTime(meta.exposureTime)]),
  rationalEntry(TAG.FNumber, [parseAperture(meta.aperture)]),
  shortEntry(TAG.ISOSpeedRatings, parseIso(meta.iso)),
  rationalEntry(TAG.FocalLength, [parseFocalLength(meta.focalLength)]),
  shortEntry(TAG.FocalLengthIn35mmFilm, parseWholeFocalLength(meta.focalLength35mm)),
  asciiEntry(TAG.BodySerialNumber, meta.serialNumber),
];

function timeEntries({ creationTime }: ExifSourceMetadata) {
  // Null for a time that can't be read, which leaves every text below undefined. For
  // 2024-05-01T10:20:30.120+09:00 the parts are 2024:05:01 10:20:30, +09:00 and 12. Exif keeps
  // them in separate tags, as its date format has no room for a fraction or a zone.
  const time = parseExifCreationTime(creationTime);
  const each = (tags: number[], text: string | undefined) => tags.map((tag) => asciiEntry(tag, text));
  return [
    ...each([TAG.DateTimeOriginal, TAG.DateTimeDigitized], time?.dateTime),
    ...each([TAG.OffsetTime, TAG.OffsetTimeOriginal, TAG.OffsetTimeDigitized], time?.offsetTime),
    ...each([TAG.SubSecTimeOriginal, TAG.SubSecTimeDigitized], time?.subSecTime),
  ];
}

function lensEntries(meta: ExifSourceMetadata) {
  const { lensModel } = meta;
  const serialNumber = asciiEntry(TAG.LensSerialNumber, meta.lensSerialNumber);
  // Without a model, a recorded lens make is not written either. The serial number doesn't depend
  // on the model and is kept in both cases. The type check matters because stored metadata may
  // hold something other than text.
  if (typeof lensModel !== 'string' || lensModel === '') return [serialNumber];
  return [
    rationalEntry(TAG.LensSpecification, parseLensSpecification(lensModel)),
    asciiEntry(TAG.LensMake, inferLensMake(meta)),
    asciiEntry(TAG.LensModel, lensModel),
    serialNumber,
  ];
}

function positionEntries({ latitude, longitude }: ExifSourceMetadata) {
  // Half a position is useless, so both numbers are needed. A check for truth would be wrong here,
  // as 0 is a valid coordinate on the equator or the prime meridian.
  if (!isFiniteNumber(latitude) || !isFiniteNumber(longitude)) return [];
  // The fractions are unsigned, so the letter carries the sign. A longitude of -33.5 becomes W
  // with 33/1, 30/1 and 0/1000; a latitude of 35.6586 becomes N with 35/1, 39/1 and 30960/1000.
  return [
    byteEntry(TAG.GPSVersionID, [2, 3, 0, 0]),
    asciiEntry(TAG.GPSLatitudeRef, latitude >= 0 ? 'N' : 'S'),
    rationalEntry(TAG.GPSLatitude, coordinateToRationals(latitude)),
    asciiEntry(TAG.GPSLongitudeRef, longitude >= 0 ? 'E' : 'W'),
    rationalEntry(TAG.GPSLongitude, coordinateToRationals(longitude)),
  ];
}
