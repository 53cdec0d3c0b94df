import { closeSync, ftruncateSync, openSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { deflateSync } from 'node:zlib';
import { describe, expect, it } from 'vitest';
import { makeTemporaryFolder } from '../../../common/testing/temporaryFolder.ts';
import {
  bytes,
  data,
  type Entry,
  jpeg,
  long,
  segment,
  short,
  text,
  tiffWriter,
  uint,
} from '../../../tests/support/madeUpFiles.ts';
import { readStillMetadata } from './index.ts';
import { decipher } from './nikonCipher.ts';

const folder = makeTemporaryFolder();

async function read(name: string, content: Buffer) {
  const file = path.join(folder, name);
  writeFileSync(file, content);
  return readStillMetadata(file);
}

const rational = (tag: number, ...pairs: number[]): Entry => ({
  tag,
  type: 5,
  value: Buffer.concat(pairs.map((number) => uint(number, 4, 'II'))),
});

/** A RAW file with its picture directory, and Exif data that hold a maker note. */
function rawFile({ photo = [], gps = [], note }: { photo?: Entry[]; gps?: Entry[]; note?: Buffer }): Buffer {
  const tiff = tiffWriter('II');
  const position = tiff.directory(gps);
  const exif = tiff.directory([...photo, ...(note ? [data(0x927c, note)] : [])]);
  const sensor = tiff.directory([long(254, 0), short(256, 8280), short(257, 5520), short(258, 14)]);
  const image = [long(254, 1), text(271, 'NIKON CORPORATION'), text(272, 'NIKON Z 8'), long(330, sensor)];
  return tiff.file(tiff.directory([...image, long(0x8769, exif), long(0x8825, position)]));
}

/** As a Z camera writes it: the lens data under the cipher of serial number 6048599 and shutter count 2796. */
function nikonNote(): Buffer {
  const lens = Buffer.alloc(0x60);
  lens.writeUInt8(1, 0x31);
  lens.writeUInt8(1, 0x35 - 4);
  lens.writeUInt8(1, 0x4c - 4);
  lens.writeUInt16LE(60 * 256, 0x4e - 4);
  lens.writeInt32LE(41_000, 0x5a - 4);
  const focus = bytes('0401', 0, 195, 0, 1, Buffer.alloc(0x3e - 8));
  const box = [8256, 5504, 1200, 900, 408, 306].map((number) => uint(number, 2, 'II'));
  const tiff = tiffWriter('II');
  const first = tiff.directory([
    text(0x0005, 'AUTO1       '),
    text(0x001d, '6048599'),
    data(0x0023, bytes('0310', Buffer.alloc(4), 'STANDARD (HLG)'.padEnd(20, '\0'))),
    data(0x002b, bytes('0100', 1, 0)),
    data(0x0056, bytes('0100', uint(70_001, 4, 'II'))),
    data(0x0098, bytes('0802', decipher(lens, 6048599, 2796))),
    long(0x00a7, 2796),
    data(0x00b7, bytes(focus, ...box)),
    data(0x00b8, bytes('0100', uint(0, 2), uint(104, 2, 'II'), uint(2808, 2, 'II'))),
  ]);
  return bytes('Nikon\0', 2, 0x11, 0, 0, tiff.file(first));
}

it('reads what a Nikon stores only in its maker note', async () => {
  const still = await read('burst.nef', rawFile({ note: nikonNote() }));
  expect(still?.metadata).toMatchObject({
    codec: 'NEF',
    resolution: '8280x5520',
    megapixels: '46 MP',
    bitsPerSample: '14',
    whiteBalance: 'Auto1',
    profile: 'Standard (HLG)',
    embeddedLensCorrectionApplied: true,
    burstGroupId: 70_001,
    fileNumber: 2808,
    shutterCount: 2796,
    focusDistance: '0.3162 m',
    lensPositionAbsolute: 41_000,
    afPoint: { x: 1200, y: 900, w: 408, h: 306, imgW: 8256, imgH: 5504, areaMode: 'Wide (S)' },
  });
});

it.each([
  ['20090909', '170005+0100', '2009-09-09 17:00:05'],
  ['19640502', '', '1964-05-02 00:00:00'],
])('takes the capture time from IPTC: %s %s', async (day, clock, creationTime) => {
  const entry = (number: number, value: string) => bytes(0x1c, 2, number, 0, value.length, value);
  const tiff = tiffWriter('II');
  const tags = [text(306, '2023:01:02 03:04:05'), data(33723, bytes(entry(55, day), entry(60, clock)))];
  const still = await read('scan.tif', tiff.file(tiff.directory(tags)));
  expect(still?.metadata).toMatchObject({ creationTime });
});

describe('values of the Exif data', () => {
  const latitude = (degrees: number) => [text(1, 'S'), rational(2, degrees, 1, 30, 1, 0, 1)];
  const longitude = (degrees: number) => [text(3, 'E'), rational(4, degrees, 1, 0, 1, 0, 0)];
  const nowhere = [text(1, 'N'), rational(2, 0, 1, 0, 1, 0, 1), text(3, 'E'), rational(4, 0, 1, 0, 1, 0, 1)];

  it.each([
    [
      'a time with a fraction',
      { photo: [text(0x9003, '2024:03:05 14:07:09'), text(0x9291, '5 ')] },
      { creationTime: '2024-03-05 14:07:09.5' },
    ],
    [
      'a clock that was never set',
      { photo: [text(0x9003, '0000:00:00 00:00:00'), text(0x9004, '    :  :     :  :  ')] },
      { creationTime: null },
    ],
    [
      'only the time of digitising',
      { photo: [text(0x9004, '2024:03:05 14:07:09')] },
      { creationTime: '2024-03-05 14:07:09' },
    ],
    [
      'a position in the south',
      { gps: [...latitude(33), ...longitude(151)] },
      { latitude: -33.5, longitude: 151 },
    ],
    ['no position yet', { gps: nowhere }, { latitude: null, longitude: null }],
    [
      'an invalid position',
      { gps: [...latitude(133), ...longitude(151)] },
      { latitude: null, longitude: null },
    ],
    ['an ISO beyond the tag', { photo: [short(0x8827, 65_535), long(0x8832, 102_400)] }, { iso: '102400' }],
    ['a short exposure', { photo: [rational(0x829a, 10, 2500)] }, { exposureTime: '1/250' }],
    ['a long exposure', { photo: [rational(0x829a, 5, 2)] }, { exposureTime: '2.5s' }],
    [
      'a lens without contacts',
      { photo: [rational(0x829d, 0, 1), rational(0x920a, 0, 1), text(0xa434, '----')] },
      { aperture: null, focalLength: null, lensModel: null },
    ],
    [
      'a division by zero',
      { photo: [rational(0x829a, 1, 0), rational(0x829d, 0, 0)] },
      { exposureTime: null, aperture: null },
    ],
  ])('%s', async (_, tags, expected) => {
    expect((await read('exif.nef', rawFile(tags)))?.metadata).toMatchObject(expected);
  });
});

it('hands on the stars of the XMP data', async () => {
  const xmp = (rating: string, end = '\0') =>
    jpeg(8, 8, { segments: segment(0xe1, `http://ns.adobe.com/xap/1.0/${end}<rdf:Description ${rating}`) });
  expect((await read('a.jpg', xmp('xmp:Rating="3"')))?.rating).toBe(3);
  expect((await read('b.jpg', xmp('><xmp:Rating>5</xmp:Rating>')))?.rating).toBe(5);
  expect((await read('c.jpg', xmp('xmp:Rating="-1"')))?.rating).toBeNull();
  expect((await read('d.jpg', jpeg(8, 8)))?.rating).toBeNull();
  expect((await read('e.jpg', xmp('xmp:Rating="5"', ' \0')))?.rating).toBe(5);
});

describe('files that are not what they seem', () => {
  it('4 GB of zeros', async () => {
    const file = path.join(folder, 'zeros.nef');
    const descriptor = openSync(file, 'w');
    ftruncateSync(descriptor, 4 * 1024 ** 3);
    closeSync(descriptor);
    expect(await readStillMetadata(file)).toBeNull();
  });

  it('a file that is gone', async () => {
    expect(await readStillMetadata(path.join(folder, 'gone.nef'))).toBeNull();
  });

  const pngChunk = (type: string, content: Buffer) =>
    bytes(uint(content.length, 4), type, content, uint(0, 4));
  const tiffWith = (entry: Entry) => {
    const tiff = tiffWriter('II');
    return tiff.file(tiff.directory([short(256, 64), short(257, 64), entry]));
  };
  it.each([
    ['a converted DNG of which a part is zeros', tiffWith(data(0xc634, bytes('Adobe\0', Buffer.alloc(3e6))))],
    ['XMP data with lists that don’t end', tiffWith(data(700, Buffer.from('<Iptc4xmpExt:a>'.repeat(1e5))))],
    [
      'a PNG full of packed texts that would fill the memory',
      bytes(
        Buffer.from('89504e470d0a1a0a', 'hex'),
        pngChunk('IHDR', bytes(uint(64, 4), uint(64, 4), 8, 2, 0, 0, 0)),
        ...Array(60).fill(
          pngChunk('zTXt', bytes('Raw profile type exif\0\0', deflateSync(Buffer.alloc(5e6)))),
        ),
      ),
    ],
  ])('%s holds nobody up', async (_, content) => {
    const start = process.cpuUsage();
    expect((await read('slow.dat', content))?.metadata).toMatchObject({ resolution: '64x64' });
    expect(process.cpuUsage(start).user).toBeLessThan(5e6);
  });

  it.each([
    ['another maker’s note', bytes('Panasonic\0\0\0', Buffer.alloc(40, 0xff))],
    ['a note cut off in its heading', bytes('Nikon\0', 2)],
    ['a note of noise', bytes('Nikon\0', 2, 0x11, 0, 0, 'II*\0', Buffer.alloc(60, 0xff))],
  ])('%s leaves the rest readable', async (_, note) => {
    const still = await read('odd.nef', rawFile({ note, photo: [short(0x8827, 400)] }));
    expect(still?.metadata).toMatchObject({
      iso: '400',
      resolution: '8280x5520',
      burstGroupId: null,
      afPoint: null,
    });
  });
});
