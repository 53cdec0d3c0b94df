import { exposureTime } from '../../../common/metadata/exposureTime.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { Exif } from '../../containers/index.ts';
import { aperture, apertureOfApex, exposureTimeOfApex, iso, metres, millimetres } from './format.ts';
import { readPosition } from './position.ts';
import { firstOf, mapped, named, number, readAll, type TagReaders, text } from './tagReaders.ts';

/** Each tag has exiftool's name beside it. */
const TAGS = {
  cameraMake: text(0x010f), // Make
  cameraModel: text(0x0110), // Model
  firmware: text(0x0131), // Software
  serialNumber: text(0xa431), // SerialNumber
  lensMake: text(0xa433), // LensMake
  lensModel: text(0xa434), // LensModel
  lensSerialNumber: text(0xa435), // LensSerialNumber
  exposureTime: firstOf(
    mapped(number(0x829a), exposureTime), // ExposureTime
    mapped(number(0x9201), exposureTimeOfApex), // ShutterSpeedValue
  ),
  aperture: firstOf(
    mapped(number(0x829d), aperture), // FNumber
    mapped(number(0x9202), apertureOfApex), // ApertureValue
  ),
  iso: firstOf(
    mapped(number(0x8827), iso), // ISO
    mapped(number(0x8832), iso), // RecommendedExposureIndex
    mapped(number(0x8833), iso), // ISOSpeed
  ),
  focalLength: mapped(number(0x920a), millimetres), // FocalLength
  focalLength35mm: mapped(number(0xa405), millimetres), // FocalLengthIn35mmFormat
  focusDistance: mapped(number(0x9206), subjectDistance), // SubjectDistance
  whiteBalance: named(number(0xa403), { 0: 'Auto', 1: 'Manual' }), // WhiteBalance
  colorSpace: named(number(0xa001), { 1: 'sRGB', 2: 'Adobe RGB', 65535: 'Uncalibrated' }), // ColorSpace
  digitalCrop: mapped(number(0xa404), (zoom) => (zoom > 1 ? `${zoom.toFixed(1)}x` : null)), // DigitalZoomRatio
} satisfies TagReaders;

export function readExif(exif: Exif): FileMetadata {
  return {
    // Some cameras and scanners keep all tags in the main directory.
    ...readAll(TAGS, exif.image, exif),
    ...(exif.photo && readAll(TAGS, exif.photo, exif)),
    ...readPosition(exif.position),
  };
}

function subjectDistance(distance: number): string | null {
  // Infinity is the highest number that fits, by whatever it is divided.
  return distance > 1_000_000 ? 'Inf' : metres(distance);
}
