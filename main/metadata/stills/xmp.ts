// Editors drop the Exif data of a picture, or parts of them, and keep their values in XMP.

import { unescape as withoutEntities } from 'es-toolkit';
import { exposureTime } from '../../../common/metadata/exposureTime.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Bytes, findXmp } from '../../containers/index.ts';
import { aperture, apertureOfApex, exposureTimeOfApex, iso, millimetres } from './format.ts';
import { positionOf } from './position.ts';

/** Lists whose entries use the picture's properties for other things: places, and the parts of a montage. */
const OF_OTHERS = /<(Iptc4xmpExt:\w+|xmpMM:Pantry)>.*?(?:<\/\1>|$)/gs;

/** The XMP data about the picture itself. */
export const ownXmp = (bytes: Bytes) => findXmp(bytes).replace(OF_OTHERS, '');

/** The value of the first of these properties that has one; of a list, its first entry. */
export function xmpText(xmp: string, ...properties: string[]): string | null {
  for (const property of properties) {
    if (!xmp.includes(property)) continue;
    // Written as an attribute or as an element.
    const forms = `\\s${property}\\s*=\\s*(?:"([^"]*)|'([^']*))|<${property}(?:\\s[^<>]*[^/])?>(?:\\s*<rdf:[^<>]*>)*([^<]*)`;
    const value = new RegExp(forms).exec(xmp)?.slice(1).join('').trim();
    if (value) return withoutEntities(value);
  }
  return null;
}

export function readXmp(xmp: string): FileMetadata {
  const text = (...properties: string[]) => xmpText(xmp, ...properties);
  const shown = (format: (value: number) => string | null, ...properties: string[]) => {
    const value = quotientOf(text(...properties) ?? '');
    return Number.isFinite(value) ? format(value) : null;
  };
  return {
    cameraMake: text('tiff:Make'),
    cameraModel: text('tiff:Model'),
    serialNumber: text('exifEX:BodySerialNumber', 'aux:SerialNumber'),
    lensMake: text('exifEX:LensMake'),
    lensModel: text('exifEX:LensModel', 'aux:Lens'),
    lensSerialNumber: text('exifEX:LensSerialNumber', 'aux:LensSerialNumber'),
    iso:
      shown(iso, 'exif:ISOSpeedRatings', 'exifEX:PhotographicSensitivity') ??
      shown(iso, 'exifEX:RecommendedExposureIndex'),
    aperture: shown(aperture, 'exif:FNumber') ?? shown(apertureOfApex, 'exif:ApertureValue'),
    exposureTime:
      shown(exposureTime, 'exif:ExposureTime') ?? shown(exposureTimeOfApex, 'exif:ShutterSpeedValue'),
    focalLength: shown(millimetres, 'exif:FocalLength'),
    focalLength35mm: shown(millimetres, 'exif:FocalLengthIn35mmFilm'),
    ...positionOf(degreesIn(xmp, 'exif:GPSLatitude'), degreesIn(xmp, 'exif:GPSLongitude')),
  };
}

/** The value of "71/10" or "7.1"; not a number for any other text. */
function quotientOf(text: string): number {
  const [dividend = '', divisor = '1'] = text.split('/');
  return Number.parseFloat(dividend) / Number.parseFloat(divisor);
}

/** "55,54.68N" by the standard; some programs write "55/1 54/1 4074/100", with the direction in a further property. */
function degreesIn(xmp: string, property: string): number | null {
  const text = xmpText(xmp, property);
  if (!text) return null;
  const [degrees = 0, minutes = 0, seconds = 0] = text.split(/[ ,]+/).map(quotientOf);
  const size = degrees + (minutes || 0) / 60 + (seconds || 0) / 3600;
  return /[SW]/.test(text + (xmpText(xmp, `${property}Ref`) ?? '')) ? -size : size;
}
