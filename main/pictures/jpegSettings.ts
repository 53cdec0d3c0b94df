// What a JPEG says about how it is to be shown, beside its pixels.
import { type Bytes, findExif, findValue, jpegParts } from '../containers/index.ts';

const ORIENTATION = 274;

/** The same picture with a colour profile, unless it brings its own. */
export function withColourProfile(jpeg: Buffer, profile: Uint8Array): Buffer {
  const parts = jpegParts(bytesOf(jpeg));
  if (!parts || parts.colorProfile.length > 0) return jpeg;
  const heading = Buffer.from('\xff\xe2\0\0ICC_PROFILE\0\x01\x01', 'latin1');
  // The length counts itself, but not the marker.
  heading.writeUInt16BE(heading.length + profile.length - 2, 2);
  return Buffer.concat([jpeg.subarray(0, 2), heading, profile, jpeg.subarray(2)]);
}

/**
 * Sets the JPEG's own orientation to 1. The viewer gets the orientation separately, and would otherwise rotate
 * twice.
 */
export function resetExifOrientation(jpeg: Buffer): void {
  const image = findExif(bytesOf(jpeg))?.image;
  const value = image && findValue(image, ORIENTATION);
  if (value?.length !== 2 || value.offset + 2 > jpeg.length) return;
  if (image?.tiff.isLittleEndian) jpeg.writeUInt16LE(1, value.offset);
  else jpeg.writeUInt16BE(1, value.offset);
}

function bytesOf(buffer: Buffer): Bytes {
  return {
    size: buffer.length,
    at: (offset, length) =>
      offset >= 0 && length >= 0 && offset + length <= buffer.length
        ? buffer.subarray(offset, offset + length)
        : null,
  };
}
