/*
 * Runs develop from end to end: a raw file is written to a temporary folder, developed, and the
 * picture file that results is read back and compared. Most inputs are small synthetic DNGs, whose
 * TIFF tags or samples are overwritten to imitate other formats and damage. The suites on real
 * samples are skipped where those files are not present. All calls of developed share one target
 * file, so each has to be awaited before the next.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { deflateSync } from 'node:zlib';
import { mean } from 'es-toolkit';
import sharp from 'sharp';
import { describe, expect, it } from 'vitest';
import { moreSampleMedia, sampleMedia } from '../../common/testing/sampleMedia.ts';
import { type DngOptions, syntheticDng } from '../../common/testing/syntheticDng.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { develop } from './develop.ts';
import { loadLibrary } from './libraw.ts';
import type { DevelopOrder } from './messages.ts';
import { stripsAtOnce } from './strips.ts';
import { directoriesOf } from './tiffDirectories.ts';
import { work } from './work.ts';

const folder = makeTemporaryFolder();

async function developed(name: string, file: Uint8Array, options: Partial<DevelopOrder> = {}) {
  // The extension matters: develop chooses between its DNG and RAW error codes by the path of the
  // source.
  const [source, target] = [path.join(folder, name), path.join(folder, 'picture.kvr16')];
  writeFileSync(source, file);
  // A blank header, so that after a refusal the size reads as 0 by 0 and not as that of the
  // picture before.
  writeFileSync(target, Buffer.alloc(16));
  const order = { source, target, demosaic: 'ahd', xtransPasses: 3, fbdd: 0, highlight: 0, ...options };
  const answer = await develop(order, work);
  const bytes = readFileSync(target);
  const [width, height] = [bytes.readUInt32LE(8), bytes.readUInt32LE(12)];
  /** In 8 bits, at a place given in fractions. */
  const colourAt = (x: number, y: number) => {
    // Three 16-bit samples make 6 bytes a pixel, after a header of 16 bytes. In a picture of 120
    // by 200, the place (0.25, 0.25) is pixel 50 * 120 + 30 = 6030, at byte 36,196.
    const pixel = Math.floor(y * height) * width + Math.floor(x * width);
    return [0, 1, 2].map((colour) => bytes.readUInt16LE(16 + 6 * pixel + 2 * colour) >> 8);
  };
  return { answer, bytes, width, height, colourAt };
}

const dng = (options: Partial<DngOptions> = {}) => syntheticDng({ width: 120, height: 200, ...options });

it('develops a Bayer file to sRGB, and tells what the camera recorded', async () => {
  const { answer, width, height, colourAt } = await developed('a.dng', dng());
  expect([width, height]).toEqual([120, 200]);
  expect(colourAt(0.25, 0.25)).toEqual([194, 40, 40]);
  expect(colourAt(0.75, 0.75)).toEqual([121, 121, 121]);
  expect(answer).toMatchObject({ engine: 'dng-sdk', cfaPattern: 'bayer', cameraWithoutMatrix: null });
  // A precision of -2 allows a difference of up to 50 kelvins.
  expect(answer).toHaveProperty('asShotKelvin', expect.closeTo(6500, -2));
});

it.each([
  ['8 GB, 102 megapixels', 8.2e9, 11_648, 8736, 3],
  ['8 GB, 45 megapixels', 8.2e9, 8256, 5504, 7],
  ['1 GB', 1e9, 11_648, 8736, 1],
])('takes a part of the memory of a computer with %s', async (_name, memory, width, height, strips) => {
  using library = await loadLibrary();
  // Only the size is replaced, and the memory is passed in, so the result doesn't depend on the
  // computer that runs the test.
  const metadata = { ...library.metadataOf(dng()), width, height };
  expect(stripsAtOnce(metadata, memory)).toBe(strips);
});

it.each([
  [1, 0.25, 0.25],
  [2, 0.75, 0.25],
  [3, 0.75, 0.75],
  [4, 0.25, 0.75],
  [5, 0.25, 0.25],
  [6, 0.75, 0.25],
  [7, 0.75, 0.75],
  [8, 0.25, 0.75],
])('turns orientation %i upright, with its crop, in strips as when whole', async (orientation, x, y) => {
  // The crop is the upper left quarter, which holds the red patch. Orientation 3 takes the middle
  // of that quarter to (0.75, 0.75), so the crop must then begin at (0.5, 0.5). From orientation 5
  // on, the sides are swapped.
  const file = dng({ orientation, crop: { x: 0, y: 0, w: 60, h: 100 } });
  const whole = await developed('a.dng', file);
  expect(whole.width).toBe(orientation < 5 ? 120 : 200);
  expect(whole.colourAt(x, y)).toEqual([194, 40, 40]);
  expect(whole.answer).toHaveProperty('cameraCrop', { x: x - 0.25, y: y - 0.25, w: 0.5, h: 0.5 });
  // Compared byte for byte, so a seam between strips or a shifted row would show.
  expect((await developed('a.dng', file, { strips: 3 })).bytes.equals(whole.bytes)).toBe(true);
});

it.each([0.95, 0.8])('keeps highlights white that clip at %f of the white level', async (clipsAt) => {
  // The left half is far brighter than the sensor can record, the right half is an ordinary grey.
  // The order's highlight of 0 matters, since develop makes its second pass with a lower white
  // level only then.
  const file = dng({ clipsAt, scene: (x) => (x < 0.5 ? [9, 9, 9] : [0.2, 0.2, 0.2]) });
  expect((await developed('a.dng', file, { strips: 2 })).colourAt(0.25, 0.5)).toEqual([255, 255, 255]);
});

it.each([{ demosaic: 'dcb' }, { demosaic: 'dht' }, { fbdd: 2 }, { highlight: 2 }])(
  'heeds %o',
  async (option) => {
    const usual = await developed('a.dng', dng());
    const other = await developed('a.dng', dng(), option);
    // The size must stay and the content must change; an option that got lost on the way would
    // give equal bytes.
    expect([other.bytes.length, other.bytes.equals(usual.bytes)]).toEqual([usual.bytes.length, false]);
  },
);

it.each([
  ['zeros.nef', Buffer.alloc(100_000), 'RAW_INVALID_FILE'],
  ['empty.dng', Buffer.alloc(0), 'DNG_SDK_INVALID_DNG'],
])('refuses %s', async (name, file, error) => {
  // These codes also tell how far develop came: it changes to the DECODE_FAILED codes once the
  // metadata has been read.
  expect((await developed(name, file)).answer).toMatchObject({ error });
});

/**
 * The position of a tag's entry in the first directory. The tag has to exist there: the fallback 0
 * would send a write to the beginning of the file.
 */
const entryOf = (file: Buffer, tag: number) => directoriesOf(file)[0]?.findEntry(tag) ?? 0;

/** With other numbers for some tags. */
function changed(file: Buffer, tags: Record<number, number>): Buffer {
  // An entry has 12 bytes: tag, type, count, and from byte 8 the value. In little-endian order a
  // 32-bit write also suits a 16-bit value. The buffer is changed in place.
  for (const [tag, value] of Object.entries(tags)) file.writeUInt32LE(value, entryOf(file, Number(tag)) + 8);
  return file;
}

it('refuses a picture that is too large for its file, before it takes the memory', async () => {
  // Tags 256 and 257 are width and height. They claim 120 million pixels, above the 100 million
  // that pass for any file and far above 8 for each byte of this one.
  const file = changed(dng(), { 256: 12_000, 257: 10_000 });
  expect((await developed('a.dng', file)).answer).toEqual({
    error: 'DNG_SDK_DECODE_FAILED',
    reason: 'The file is too short for its picture',
  });
});

it('refuses the finished picture of a film scanner, which would turn white', async () => {
  const scan = dng({ make: 'Nikon', model: 'COOLSCAN IV ED' });
  // Renames the DNGVersion tag. The neighbouring number keeps the entries in ascending order, as
  // TIFF demands.
  scan.writeUInt16LE(50705, entryOf(scan, 50706)); // no DNG
  const { answer } = await developed('a.nef', scan);
  expect(answer).toEqual({ error: 'RAW_DECODE_FAILED', reason: 'The file holds a finished picture' });
});

/** In Sony's compression, which takes a byte for each sample and makes a picture of any bytes. */
function sonyFile(dataAt: number): Buffer {
  const file = dng({ width: 128, make: 'SONY', model: 'ILCE-7M3', blackLevel: 512 });
  file.writeUInt16LE(50705, entryOf(file, 50706)); // no DNG
  // The strip takes 128 * 200 = 25,600 bytes. From byte 8 it ends within the samples, which reach
  // to 51,208; from 40,000 it would run to 65,600.
  return changed(file, { 258: 8, 259: 32767, 273: dataAt, 279: 128 * 200 });
}

describe('sensor data', () => {
  // With black at 512, a zero can't come from the scene, not even from a dark one.
  const lit = () => dng({ blackLevel: 512 });
  const dark = () => dng({ blackLevel: 512, scene: () => [0, 0, 0] });
  // The samples begin at byte 8, and a row has 120 of them with 2 bytes each.
  const row = (index: number) => 8 + index * 240;

  // The zeroed block from 20,480 to 24,576 is 4096 bytes long and aligned to that size. It begins
  // and ends within a row, unlike the empty rows of the next test.
  it.each([
    ['a block', 'a.dng', lit().fill(0, 20_480, 24_576)],
    ['a block of darkness', 'a.dng', dark().fill(0, 20_480, 24_576)],
    ['its second half', 'a.dng', lit().fill(0, 24_576, row(200))],
    ['the beginning of a JPEG', 'a.dng', changed(lit().fill(0, 8, 5000), { 259: 7 })],
    ['a JPEG at its end', 'a.dng', changed(lit(), { 259: 7, 273: 2 ** 20 })],
    ['its end, in a Sony file', 'a.arw', sonyFile(40_000)],
  ])('has gaps when it lacks %s', async (_, name, file) => {
    expect((await developed(name, file)).answer).toHaveProperty('hasGaps', true);
  });

  // The counterparts, which must raise no false alarm: zeros or dark areas that a sound file may
  // contain.
  it.each([
    ['is dark', 'a.dng', dark()],
    ['has zeros for black', 'a.dng', dng().fill(0, 20_480, 24_576)],
    ['has rows that the camera leaves empty', 'a.dng', lit().fill(0, row(81), row(121))],
    ['is followed by padding', 'a.dng', dng({ blackLevel: 512, preview: new Uint8Array(20_000) })],
    ['is compressed by Sony', 'a.arw', sonyFile(8)],
  ])('is whole when it %s', async (_, name, file) => {
    expect((await developed(name, file)).answer).toHaveProperty('hasGaps', false);
  });
});

it.each([
  { x: 0, y: 16, w: 120, h: 168 },
  { x: 8, y: 0, w: 112, h: 200 },
])('tells the crop %o of a DNG, which touches an edge', async (crop) => {
  const share = { x: crop.x / 120, y: crop.y / 200, w: crop.w / 120, h: crop.h / 200 };
  expect((await developed('a.dng', dng({ crop }))).answer).toHaveProperty('cameraCrop', share);
});

it('develops a deflated DNG, and refuses it when its data are damaged', async () => {
  const [file, data] = [dng(), deflateSync(dng().subarray(8, 8 + 48_000))];
  // The packed samples go to the end of the file, and compression (259), offset (273) and length
  // (279) are pointed at them. The old samples stay but are no longer referred to.
  const packed = changed(Buffer.concat([file, data]), { 259: 8, 273: file.length, 279: data.length });
  const { colourAt, answer } = await developed('a.dng', packed, { strips: 2 });
  expect([colourAt(0.25, 0.25), colourAt(0.75, 0.75)]).toEqual([
    [194, 40, 40],
    [121, 121, 121],
  ]);
  expect(answer).toMatchObject({ cfaPattern: 'bayer', hasGaps: false });
  // Zeroes only the packed data and leaves the directories intact, so the metadata can still be
  // read and the failure comes from decoding. It changes the buffer in place and therefore comes
  // last.
  expect((await developed('a.dng', packed.fill(0, file.length))).answer).toMatchObject({
    error: 'DNG_SDK_DECODE_FAILED',
  });
});

const compressed = moreSampleMedia('dng');
describe.skipIf(!existsSync(compressed))('compressed DNGs', () => {
  const sample = (name: string) => readFileSync(path.join(compressed, name));

  it.each([
    ['jxl-phone.dng', 1],
    ['jxl-lossy.dng', 1],
    ['jxl-enhanced.dng', 1],
    ['jxl-bayer.dng', 4],
    ['deflate-hdr.dng', 1],
    ['deflate-float24-bayer.dng', 4],
    ['deflate-int16-bayer.dng', 4],
  ])('%s looks as it should', async (name, tolerance) => {
    const expected = await sharp(path.join(compressed, 'expected.png')).removeAlpha().raw().toBuffer();
    const { bytes, width } = await developed(name, sample(name), { strips: 3 });
    // The expected picture is shared by all samples, but this one is to have a white square of 30
    // by 30 pixels in its upper right corner.
    const isWhitened = (index: number) => {
      const pixel = Math.floor(index / 3);
      return name === 'deflate-hdr.dng' && pixel % width >= width - 30 && pixel < 30 * width;
    };
    // Compares in 8 bits: the second byte of a little-endian sample is its upper half.
    const differences = [...expected].map((value, index) =>
      Math.abs((isWhitened(index) ? 255 : value) - (bytes[16 + 2 * index + 1] ?? 0)),
    );
    expect(mean(differences)).toBeLessThan(tolerance);
  });

  it('have gaps where a tile is missing, and none of the picture before shows there', async () => {
    const file = sample('jxl-bayer.dng');
    // Developed first on purpose: were its data left in reused memory, the damaged file would come
    // out with the same bytes.
    const whole = await developed('a.dng', file);
    // Tag 324 lists the offsets of the tiles; the picture in question is in the second directory.
    const [, , third = 0] = directoriesOf(file)[1]?.numbersOf(324) ?? [];
    const { answer, bytes } = await developed('a.dng', file.fill(0, third, third + 1000));
    expect(answer).toHaveProperty('hasGaps', true);
    expect(bytes.equals(whole.bytes)).toBe(false);
  });
});

// Else an export would make do with the embedded JPEG.
it.each(['source', 'target'])('does not blame the file when its %s is out of reach', async (which) => {
  // Only the order points into a folder that doesn't exist; the helper's own files are written and
  // read as usual. The system error makes develop return a reason without an error code.
  const { answer } = await developed('a.dng', dng(), { [which]: path.join(folder, 'gone', 'a.dng') });
  expect(answer).toEqual({ reason: expect.stringContaining('ENOENT') });
});

describe.skipIf(!existsSync(sampleMedia()))('files of cameras', () => {
  const sample = (name: string) => readFileSync(sampleMedia('raw', name));

  it.each([
    ['nikon-z9-high-efficiency.nef', 1, 'HE_NOT_SUPPORTED'],
    ['nikon-d70-header.nef', 1, 'RAW_DECODE_FAILED'],
    ['canon-s90.cr2', 0.7, 'RAW_DECODE_FAILED'],
    ['panasonic-lx3.rw2', 0.7, 'RAW_DECODE_FAILED'],
  ])('refuses %s, %f of it', async (name, share, error) => {
    const file = sample(name);
    expect((await developed(name, file.subarray(0, file.length * share))).answer).toMatchObject({ error });
  });

  it('develops the next file after one on which LibRaw has failed', async () => {
    const name = 'canon-eos-m50.cr3';
    // This failure is the precondition: the DNG after it must have the same colours as in a fresh
    // run.
    expect((await developed(name, sample(name))).answer).toMatchObject({ error: 'RAW_DECODE_FAILED' });
    expect((await developed('a.dng', dng())).colourAt(0.25, 0.25)).toEqual([194, 40, 40]);
  });

  it('develops a file that seems to have countless directories', async () => {
    const file = sample('nikon-d90.nef');
    // Bytes 4 to 7 of an entry are its count, so tag 330 now claims 0x8002 = 32,770
    // subdirectories.
    file.writeUInt16LE(0x8002, entryOf(file, 330) + 4);
    expect((await developed('a.nef', file, { longEdge: 100 })).answer).toHaveProperty('hasGaps', false);
  });

  it.each([
    ['NIKON Z5_2', null],
    ['NIKON Z50_2', null],
    ['NIKON ZR', null],
    ['NIKON Z77', 'Nikon Z77'],
  ])('finds a colour matrix for %s, or says that there is none', async (model, cameraWithoutMatrix) => {
    const original = sample('nikon-z8-lossless.nef');
    // The new name may be longer than the old one, so it is appended and the entry gets its
    // length, with the closing zero, and its offset.
    const file = Buffer.concat([original, Buffer.from(`${model}\0`)]);
    const modelEntry = entryOf(file, 0x0110);
    file.writeUInt32LE(model.length + 1, modelEntry + 4);
    file.writeUInt32LE(original.length, modelEntry + 8);
    expect((await developed('a.nef', file, { longEdge: 100 })).answer).toMatchObject({ cameraWithoutMatrix });
  });

  const chart = moreSampleMedia('whole-raw', 'nikon-d2h.nef');
  it.skipIf(!existsSync(chart))(
    'gives a colour chart the greys of the camera and white highlights',
    async () => {
      const { colourAt, width } = await developed('chart.nef', readFileSync(chart), { longEdge: 1000 });
      // More than the 1000 asked for, so longEdge does not set the exact size.
      expect(width).toBe(1241);
      // Three grey patches in one row of the chart. A precision of 1 lets the ratios be off by up
      // to 0.05.
      for (const x of [0.385, 0.46, 0.54]) {
        const [red = 0, green = 0, blue = 0] = colourAt(x, 0.68);
        // The chart lies in the shade: in the camera's own picture its greys have this cast too.
        expect([red / green, blue / green]).toEqual([expect.closeTo(0.94, 1), expect.closeTo(1.07, 1)]);
      }
      expect(colourAt(0.5, 0.82)).toEqual([255, 255, 255]);
    },
  );
});
