// What a JPEG says about how it is to be shown, beside its pixels.
import { bytesOf, findExif, findValue, jpegParts, PROGRESSIVE } from '../containers/index.ts';

const ORIENTATION = 274;

/** False for a JPEG that is lossless or arithmetically coded. */
export function isForBrowsers(picture: Buffer): boolean {
  return (jpegParts(bytesOf(picture))?.frame?.marker ?? 0) <= PROGRESSIVE;
}

/** The same picture with a colour profile, unless it brings its own. */
export function withColourProfile(jpeg: Buffer, profile: Uint8Array): Buffer {
  const parts = jpegParts(bytesOf(jpeg));
  if (!parts || parts.colorProfile.length > 0) return jpeg;
  const heading = Buffer.from('\xff\xe2\0\0ICC_PROFILE\0\x01\x01', 'latin1');
  // The length counts itself, but not the marker.
  heading.writeUInt16BE(heading.length + profile.length - 2, 2);
  return Buffer.concat([jpeg.subarray(0, 2), heading, profile, jpeg.subarray(2)]);
}

/** Exif data of one entry, the orientation. */
const BARE_EXIF = Buffer.from(
  'ffe10022457869660000' + '4d4d002a00000008' + '0001011200030000000100010000' + '00000000',
  'hex',
);

/** The same picture, which pages show turned by this EXIF orientation. The given buffer may be changed. */
export function withOrientation(jpeg: Buffer, orientation: number): Buffer {
  if (writeOrientation(jpeg, orientation) || orientation === 1) return jpeg;
  const marked = Buffer.concat([jpeg.subarray(0, 2), BARE_EXIF, jpeg.subarray(2)]);
  writeOrientation(marked, orientation);
  return marked;
}

/** False when the JPEG has no place for it. */
function writeOrientation(jpeg: Buffer, orientation: number): boolean {
  const image = findExif(bytesOf(jpeg))?.image;
  const value = image && findValue(image, ORIENTATION);
  if (value?.length !== 2 || value.offset + 2 > jpeg.length) return false;
  if (image?.tiff.isLittleEndian) jpeg.writeUInt16LE(orientation, value.offset);
  else jpeg.writeUInt16BE(orientation, value.offset);
  return true;
}
