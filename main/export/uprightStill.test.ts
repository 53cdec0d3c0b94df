/*
 * Writes small pictures into a temporary export folder, spoils some of them on purpose, and checks
 * what `decodeStillImage` returns for each. Usable pictures must come back upright and with their
 * size; damaged or absent ones must give null rather than throw. The damage is done to freshly
 * encoded bytes, so the offsets in these tests depend on how `sharp` lays out its TIFF and JPEG
 * files.
 */
import { copyFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import sharp, { type JpegOptions, type Sharp } from 'sharp';
import { describe, expect, it, vi } from 'vitest';
import { moreSampleMedia } from '../../common/testing/sampleMedia.ts';
import { jpegOf, out, withExportFolder } from './testing/exampleExports.ts';
import { decodeStillImage } from './uprightStill.ts';

withExportFolder();

/** Six greys, no two alike. */
const greys = () =>
  sharp(Uint8Array.of(0, 50, 100, 150, 200, 250), { raw: { width: 3, height: 2, channels: 1 } });

// Orientations 5 to 8 swap the sides, so the 3 × 2 picture comes out as 2 × 3. The JPEG row takes
// the other branch, through `wholeJpeg`.
it.each([
  ...[1, 2, 3, 4, 5, 6, 7, 8].map((orientation) => ['tif', orientation] as const),
  ['jpg', 3] as const,
])(
  'a %s with the orientation %d comes upright, and says of no further turn',
  async (extension, orientation) => {
    const file = out(`a.${extension}`);
    await greys().withMetadata({ orientation }).toFile(file);
    const still = await decodeStillImage(file);
    // Both pictures are turned by their own tag before the comparison, so a result that was turned
    // but kept its tag would be turned twice and fail.
    const shown = (image: Uint8Array | string | undefined) =>
      sharp(image).autoOrient().greyscale().raw().toBuffer({ resolveWithObject: true });
    const [actual, expected] = [await shown(still?.data), await shown(file)];
    expect(still).toMatchObject({ width: expected.info.width, height: expected.info.height });
    // A precision of -1 allows a difference below 5, enough for JPEG's rounding, while
    // neighbouring greys are 50 apart, so a misplaced pixel still shows.
    expect([...actual.data]).toEqual([...expected.data].map((grey) => expect.closeTo(grey, -1)));
    expect((await sharp(still?.data).metadata()).orientation).toBeUndefined();
  },
);

it('hands on an upright JPEG as it is, and nothing for a file that is damaged or gone', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  writeFileSync(out('a.jpg'), await jpegOf('teal'));
  writeFileSync(out('b.tif'), 'II*');
  // Equal bytes prove that the file was not encoded a second time.
  expect((await decodeStillImage(out('a.jpg')))?.data).toEqual(readFileSync(out('a.jpg')));
  expect([await decodeStillImage(out('b.tif')), await decodeStillImage(out('c.png'))]).toEqual([null, null]);
});

it('exports a TIFF whose resolution is stored wrongly, but none that was cut off', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const source = sharp({ create: { width: 30, height: 200, channels: 3, background: 'teal' } });
  const tiff = await source.tiff({ compression: 'none' }).toBuffer();
  // A directory entry in little-endian order: tag 0x011a (horizontal resolution), type 5 (a
  // fraction), then a count of 1 in four bytes.
  const resolution = tiff.indexOf(Buffer.of(0x1a, 1, 5, 0, 1, 0, 0, 0));
  // Overwrites the count, 1, with 7; the pixels stay intact.
  tiff.writeUInt32LE(7, resolution + 4);
  writeFileSync(out('a.tif'), tiff);
  expect(await decodeStillImage(out('a.tif'))).toMatchObject({ width: 30, height: 200 });

  for (const tile of [false, true]) {
    const lzw = await source.tiff({ compression: 'lzw', tile }).toBuffer();
    // Bytes 4 to 7 hold the directory's offset, so all between the 8-byte header and the directory
    // becomes zero, while the size can still be read.
    writeFileSync(out('b.tif'), lzw.fill(0, 8, lzw.readUInt32LE(4)));
    expect(await decodeStillImage(out('b.tif'))).toBeNull();
  }
});

const oddFiles = moreSampleMedia('odd-files');
it.skipIf(!existsSync(oddFiles)).each([
  ['old-style-jpeg.tif', 160],
  ['lab-8-bit.tif', 128],
  ['integer-12-bit.tif', 73],
])('a TIFF such as %s is exported whole', async (name, width) => {
  copyFileSync(path.join(oddFiles, name), out(name));
  expect(await decodeStillImage(out(name))).toMatchObject({ width });
});

describe('a JPEG', () => {
  /** Not random: the decoder doesn't notice when some pictures lack their last bytes. */
  const pixels = Uint8Array.from({ length: 300 * 300 * 3 }, (_, index) => index ** 2 % 251);
  const picture = () => sharp(pixels, { raw: { width: 300, height: 300, channels: 3 } });
  const turned = () => picture().withMetadata({ orientation: 6 });
  const START_OF_SCAN = Buffer.of(0xff, 0xda);
  /** Some phones write 0 for the last coefficient of the scan, where 63 is meant. */
  const fromPhone = (jpeg: Buffer) => {
    // From the marker: 2 bytes of marker, 2 of length, 1 for the number of components, 3 × 2 for
    // the components and 1 for the first coefficient make 12.
    const lastCoefficient = jpeg.indexOf(START_OF_SCAN) + 12;
    return jpeg.fill(0, lastCoefficient, lastCoefficient + 1);
  };

  it.each<[string, () => Sharp, (jpeg: Buffer) => Buffer]>([
    ['is followed by padding', turned, (jpeg) => Buffer.concat([jpeg, Buffer.alloc(10_000)])],
    ['lacks only the marker of its end', picture, (jpeg) => jpeg.subarray(0, -2)],
    ['has an odd header', picture, fromPhone],
    ['has an odd header, and is turned', turned, fromPhone],
  ])('that %s is exported', async (_, source, change) => {
    writeFileSync(out('a.jpg'), change(await source().jpeg({ quality: 95 }).toBuffer()));
    // The picture is square, so the width is 300 with or without the turn.
    expect(await decodeStillImage(out('a.jpg'))).toMatchObject({ width: 300 });
  });

  // The fills reach up to byte 45,056, so the encoded picture must be at least that long: `fill`
  // throws when its end lies beyond the buffer.
  it.each<[string, JpegOptions, (jpeg: Buffer) => Buffer]>([
    ['is half empty', {}, (jpeg) => jpeg.fill(0, 40_000)],
    ['was cut off', {}, (jpeg) => jpeg.subarray(0, -20)],
    ['was cut off, in full colour', { chromaSubsampling: '4:4:4' }, (jpeg) => jpeg.subarray(0, -1000)],
    ['lacks scans', { progressive: true }, (jpeg) => jpeg.subarray(0, jpeg.lastIndexOf(START_OF_SCAN))],
    ['lacks a block', {}, (jpeg) => jpeg.fill(0xff, 40_960, 45_056)],
    ['lacks a block, and is progressive', { progressive: true }, (jpeg) => jpeg.fill(0, 40_960, 45_056)],
  ])('that %s is not', async (_, options, damage) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const encoded = picture().jpeg({ quality: 95, ...options });
    writeFileSync(out('a.jpg'), damage(await encoded.toBuffer()));
    expect(await decodeStillImage(out('a.jpg'))).toBeNull();
  });
});
