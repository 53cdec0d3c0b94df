import { deflateSync } from 'node:zlib';
import { expect, it } from 'vitest';
import { bytes, short, tiffWriter, uint } from '../../tests/support/madeUpFiles.ts';
import { bytesOf } from './bytes.ts';
import { findOrientation } from './orientation.ts';
import { pngParts } from './png.ts';
import { findXmp } from './xmp.ts';

const chunk = (type: string, content: Buffer) => bytes(uint(content.length, 4), type, content, uint(0, 4));

it('reads the size and the Exif data of a PNG', () => {
  const exif = tiffWriter('MM');
  const file = bytes(
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', bytes(uint(1600, 4), uint(1200, 4), 8, 2, 0, 0, 0)),
    chunk('iCCP', Buffer.alloc(3)),
    chunk('eXIf', exif.file(exif.directory([short(274, 6)]))),
    chunk('IDAT', Buffer.alloc(9)),
  );
  expect(pngParts(bytesOf(file))).toMatchObject({ width: 1600, height: 1200 });
  expect(findOrientation(bytesOf(file))).toBe(6);
});

it('finds packed XMP data behind the picture, and is not stopped by damaged ones', () => {
  const packed = (data: Buffer) => chunk('iTXt', bytes('XML:com.adobe.xmp', 0, 1, 0, 0, 0, data));
  const file = bytes(
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', Buffer.alloc(13)),
    packed(Buffer.from('damaged')),
    chunk('IDAT', Buffer.alloc(9)),
    packed(deflateSync('<x:xmpmeta/>')),
  );
  expect(findXmp(bytesOf(file))).toBe('<x:xmpmeta/>');
});
