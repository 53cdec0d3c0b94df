/*
 * Checks the path of a brush mask from painted segments through its stored PNG and back into
 * pictures of other sizes, and then the readers and zlib code beneath it. The helpers build masks
 * by folding segments, and `coverageIn` or `paintedBoxesOf` turns the results into something
 * comparable. Independent implementations serve as the measure: sharp decodes and writes PNGs, and
 * Node's zlib checks both directions of the compression. Tests that go through `encodeMask` and
 * `decodeMask` share the codec's cache, so they exercise placing and stretching more than parsing;
 * the file readers are called directly for that.
 */
import { constants, deflateSync, inflateSync } from 'node:zlib';
import { range } from 'es-toolkit';
import sharp from 'sharp';
import { describe, expect, it, vi } from 'vitest';
import { unionOf } from '../../../common/edit/pixelRect.ts';
import { coverageIn, EMPTY_MASK, paintedBoxesOf } from '../repair/regionMask.ts';
import { readAlphaOfPng } from './alphaOfPng.ts';
import { deflateRuns, inflateRuns } from './deflateRuns.ts';
import { inflate } from './inflate.ts';
import { decodeMask, encodeMask, type MaskedPicture } from './maskCodec.ts';
import { readMaskPng, writeMaskPng } from './maskPng.ts';
import { type BrushSegment, paintSegment } from './paintSegment.ts';

const SIZE = { width: 701, height: 333 };
const WHOLE = { x: 0, y: 0, w: SIZE.width, h: SIZE.height };

/**
 * Without an end point the segment ends where it starts, which makes it a dab.
 */
const line = (
  [x, y, toX = x, toY = y]: [number, number, number?, number?],
  radius: number,
): BrushSegment => ({
  from: { x, y },
  to: { x: toX, y: toY },
  radius,
  isErasing: false,
});
const erasing = (segment: BrushSegment) => ({ ...segment, isErasing: true });
/**
 * Order counts: an erasing segment only takes away what the segments before it have painted.
 */
const painted = (segments: BrushSegment[], size = SIZE) =>
  segments.reduce((mask, segment) => paintSegment(mask, segment, size), EMPTY_MASK);

// The areas are in pixels. The segment is two half discs of radius 30 and a rectangle 60 wide and
// hypot(300, 200) = 360.6 long; the erased dab leaves 50² - 30² = 1600 times pi.
it.each([
  ['a dab', [line([100.3, 64], 20)], Math.PI * 400],
  ['a segment', [line([100, 50, 400, 250], 30)], Math.PI * 900 + 60 * Math.hypot(300, 200)],
  ['a dab in the corner', [line([701, 333], 40)], (Math.PI * 1600) / 4],
  ['a dab with a hole erased', [line([200, 200], 50), erasing(line([200, 200], 30))], Math.PI * 1600],
])('%s covers its area, and is stored as a red PNG with that for alpha', async (_what, segments, area) => {
  const mask = painted(segments);
  const coverage = coverageIn(mask, WHOLE);
  // Dividing by 255 counts a partly covered edge pixel as a fraction. The ratio may be off by
  // 0.005, about 6 pixels for the first dab.
  expect(coverage.reduce((sum, byte) => sum + byte, 0) / 255 / area).toBeCloseTo(1, 2);

  expect(readMaskPng(writeMaskPng({ mask, size: SIZE }))).toEqual({ mask, size: SIZE });
  const png = sharp(Buffer.from(encodeMask(mask, SIZE), 'base64'), { failOn: 'warning' });
  const { data, info } = await png.raw().toBuffer({ resolveWithObject: true });
  expect(info).toMatchObject({ ...SIZE, channels: 4 });
  expect(data.equals(Buffer.from([...coverage].flatMap((alpha) => [255, 0, 0, alpha])))).toBe(true);
});

// At 1.05 the mask has 701 / 736 = 0.952 of the width. That is below the 0.96 above which
// `withoutBorder` would take it for the middle of the picture and not stretch it over the whole.
it.each([3, 1.05, 0.3])('is stretched to a source %d times as large', async (scale) => {
  const size = { width: Math.round(SIZE.width * scale), height: Math.round(SIZE.height * scale) };
  const whole = { x: 0, y: 0, w: size.width, h: size.height };
  const strokeAt = (by: number) => [line([100 * by, 50 * by, 700 * by, 330 * by], 30 * by)];
  const { mask } = await decodeMask(encodeMask(painted(strokeAt(1)), SIZE), size);
  const stretched = coverageIn(mask, whole);
  const wanted = coverageIn(painted(strokeAt(scale), size), whole);
  // Edges may differ after stretching, so only a pixel that is nearly full in one mask and nearly
  // empty in the other counts.
  expect(stretched.filter((byte, pixel) => Math.abs(byte - (wanted[pixel] ?? 0)) > 200)).toHaveLength(0);
});

const sensor = { width: 1208, height: 808 };
/**
 * The border lies on the left and top only, so a mask of the kept part has its middle at 8 + 600 =
 * 608, and one of the whole sensor at 604.
 */
const nearlyAll = { x: 8, y: 8, w: 1200, h: 800 };
const square = { x: 304, y: 4, w: 800, h: 800 };

it.each([
  ['the sensor', sensor, nearlyAll, [604, 404]],
  ['the camera’s JPEG', { width: 1200, height: 800 }, nearlyAll, [608, 408]],
  ['a small copy of the sensor', { width: 604, height: 404 }, nearlyAll, [604, 404]],
  ['a square JPEG', { width: 800, height: 800 }, square, [704, 404]],
  [
    'a JPEG of the whole sensor, though the camera has kept a square',
    { width: 604, height: 404 },
    square,
    [604, 404],
  ],
])('finds in a decode the middle of %s', async (_what, size, crop, middle) => {
  const maskPng = encodeMask(painted([line([size.width / 2, size.height / 2], 20)], size), size);
  const cameraCrop = { x: crop.x / 1208, y: crop.y / 808, w: crop.w / 1208, h: crop.h / 808 };
  const middleIn = async (picture: MaskedPicture) => {
    const { x, y, w, h } = paintedBoxesOf((await decodeMask(maskPng, picture)).mask).reduce(unionOf);
    return [x + w / 2, y + h / 2];
  };
  expect(await middleIn({ ...sensor, cameraCrop })).toEqual(middle);
  // `fullSize` is what lets a 1200 pixel wide mask match the crop here: measured on the copy
  // itself, the crop would be only 600 wide. Rounding to whole pixels may shift the middle by half
  // a pixel.
  const copy = await middleIn({ width: 604, height: 404, fullSize: sensor, cameraCrop });
  expect(copy).toEqual(middle.map((place) => expect.closeTo(place / 2, 0)));
});

// 1200 / 1208 and 800 / 808 are both above 0.96, so the missing 8 pixels are split into a border
// of 4 on each side.
it('takes a slightly smaller mask for one of the middle where nobody knows the camera’s crop', async () => {
  const size = { width: 1200, height: 800 };
  const maskPng = encodeMask(painted([line([100, 100], 20)], size), size);
  const { part } = await decodeMask(maskPng, { ...sensor, cameraCrop: null });
  expect([part.x * 1208, part.y * 808, part.w * 1208]).toEqual([4, 4, 1200].map((at) => expect.closeTo(at)));
});

it('does not take a damaged file for a mask', () => {
  const file = writeMaskPng({ mask: painted([line([100, 100], 50)]), size: SIZE });
  // One changed byte among the pixels, a lost end, and a file too short to hold its width and
  // height. The first is noticed because `readMaskPng` writes the mask again and compares the
  // bytes.
  for (const damaged of [file.slice().fill(7, -60, -59), file.subarray(0, -30), file.subarray(0, 12)])
    expect(readMaskPng(damaged)).toBeNull();
});

describe("another writer's PNG", () => {
  // `readAlphaOfPng` waits for this after every 64 rows, so once in these 120.
  vi.stubGlobal('scheduler', { yield: async () => {} });
  const size = { width: 150, height: 120 };
  // Noise, ramps and curves by turns, so that the writer chooses each of its filters.
  const alpha = Uint8Array.from(range(size.width * size.height), (pixel) => {
    const [x, y] = [pixel % size.width, Math.floor(pixel / size.width)];
    const noise = (pixel * pixel * 7919) % 251;
    // Each kind fills 20 rows. Values above 255 wrap when they are stored as bytes: x * y = 3000
    // becomes 184.
    const kinds = [
      0,
      noise,
      x * y,
      x * x,
      3 * x + 2 * y + (noise % 9),
      60 * Math.sin(x / 3) * Math.cos(y / 3) + 99,
    ];
    // The empty columns make each row begin away from paint, where the reader skips the
    // prediction.
    return x > 20 ? (kinds[Math.floor(y / 20)] ?? 0) : 0;
  });
  const picture = () =>
    sharp(Buffer.from([...alpha].flatMap((byte) => [255, 0, 0, byte])), { raw: { ...size, channels: 4 } });

  // The colour spaces vary the pixel's length. With four 16-bit samples it has 8 bytes, and the
  // reader takes the high byte of alpha, at 1 + 8 - 2 = 7 in the first pixel.
  it.each([
    ['srgb', false],
    ['srgb', true],
    ['b-w', true],
    ['rgb16', true],
  ])('is read in %s, filtered: %s', async (space, adaptiveFiltering) => {
    const file = await picture().toColourspace(space).png({ adaptiveFiltering }).toBuffer();
    const read = await readAlphaOfPng(Uint8Array.from(file));
    expect(read?.size).toEqual(size);
    expect(coverageIn(read?.mask ?? EMPTY_MASK, { x: 0, y: 0, w: size.width, h: size.height })).toEqual(
      alpha,
    );
  });

  it('is refused when it is cut off or damaged', async () => {
    const file = Uint8Array.from(await picture().png().toBuffer());
    // The 20 bytes end inside the header chunk, which would need 33 with its checksum.
    for (const damaged of [file.slice(0, -200), file.slice().fill(7, -600, -590), file.slice(0, 20)])
      await expect(readAlphaOfPng(damaged)).rejects.toThrow();
  });
});

it('keeps no tile of paint that was erased', () => {
  // The eraser is wider than the dab, so that no soft edge remains.
  expect(painted([line([64, 64], 10), erasing(line([64, 64], 12))]).size).toBe(0);
});

it('holds and stores a stroke across 45 megapixels in little room', () => {
  const size = { width: 8256, height: 5504 };
  const mask = painted([line([0, 0, 8256, 5504], 24)], size);
  expect(paintedBoxesOf(mask).length).toBeLessThan(400);
  const file = writeMaskPng({ mask, size });
  // A copy of 258 empty bytes takes 2 bits, so 45 million of them need about 44,000 bytes; the
  // rest is for the stroke.
  expect(file.length).toBeLessThan(110_000);
  const read = readMaskPng(file);
  expect(read?.size).toEqual(size);
  expect(paintedBoxesOf(read?.mask ?? EMPTY_MASK)).toEqual(paintedBoxesOf(mask));
});

it('compresses runs of every value and length so that zlib reads them', () => {
  // Neighbouring runs differ in value, as `inflateRuns` would otherwise join them. Lengths up to
  // 599 need two of the longest copies and remainders of every size.
  const runs = [...range(1, 600), 3_000_000].map((length) => ({ value: (length * 7) % 256, length }));
  const plain = Buffer.concat(runs.map(({ value, length }) => Buffer.alloc(length, value)));
  expect(inflateSync(deflateRuns(runs)).equals(plain)).toBe(true);
  expect(inflateRuns(deflateRuns(runs))).toEqual(runs);
});

it.each([
  ['stored blocks', { level: 0 }],
  ['the fixed codes', { strategy: constants.Z_FIXED }],
  ['codes of its own', {}],
])('inflates what zlib has written with %s', (_what, options) => {
  const noise = Buffer.from(range(30_000).map((index) => ((index * index) % 65_521) % 200));
  // Each pattern repeats after `period` bytes, which invites copies longer than their distance.
  // The noise repeats after 30,000, just within the window of 32,768.
  const patterns = range(1, 300).map((period) => Buffer.alloc(2000, noise.subarray(period, 2 * period)));
  const plain = Buffer.concat([...range(10).map(() => noise), ...patterns]);
  const stream = deflateSync(plain, options);
  // Each piece must be copied as it arrives, since the next overwrites it; these 898,000 bytes
  // take several.
  expect(Buffer.concat(Array.from(inflate(stream), (piece) => piece.slice())).equals(plain)).toBe(true);
  // The generator does nothing until it is read, hence the spread.
  expect(() => [...inflate(stream.subarray(0, -100))]).toThrow('cut off');
});
