/*
 * Decodes real sample pictures, and altered or damaged copies of them, and checks size, colour,
 * turn and what is said of gaps and failures. Colours are compared on a grid of a hundred by a
 * hundred sRGB points, so pictures of different sizes and sample depths can be held against each
 * other. The tests run concurrently and share one temporary folder, so each copy written there
 * needs a name of its own. Without the sample folder the whole suite is skipped.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import sharp, { type Sharp } from 'sharp';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { moreSampleMedia, sampleMedia } from '../../../common/testing/sampleMedia.ts';
import { makeTemporaryFolder } from '../../../common/testing/temporaryFolder.ts';
import { closeLibrary, openLibrary } from '../../store/index.ts';
import { setUserDataFolder } from '../../userDataFolder.ts';
import { parseNikonSDKRaw16 } from '../kvr16.ts';
import { decodeHeif } from './decodeHeif.ts';
import { decodeHeifForEditing } from './decodeHeifForEditing.ts';

const samples = sampleMedia('heif');
const areThere = existsSync(samples);
if (!areThere) console.log(`HEIF decoding is not tested: there are no sample files in ${samples}`);

const sample = (name: string) => path.join(samples, name);
const phone = 'apple-iphone11pro.heic';
const tenBits = 'constructed-10bit-422.heic';

const folder = makeTemporaryFolder();
// The library holds the setting for memory.
beforeAll(() => {
  setUserDataFolder(folder);
  openLibrary();
});
afterAll(closeLibrary);

/** A copy of a sample in which the box of this name is changed. */
function altered(name: string, box: string, change: (bytes: Buffer, at: number) => void): string {
  const bytes = readFileSync(sample(name));
  // `at` is where the four letters of the name begin, so the content of the box starts at `at +
  // 4`. Only the first occurrence is found, and the sample must contain it.
  change(bytes, bytes.indexOf(box));
  const copy = path.join(folder, `${Math.random()}.heic`);
  writeFileSync(copy, bytes);
  return copy;
}

/** The red, green and blue of a hundred by a hundred points, as an ordinary screen shows them. */
async function coloursOf(filePath: string) {
  // The long edge is a lower bound, not the size that comes out: 1500 by 1000 is halved to 750 by
  // 500, since a third would leave only 500.
  const picture = await decodeHeif(filePath, { longEdge: 640 });
  if (!picture.ok) throw new Error(picture.error);
  const { width, height, appliedOrientation } = picture;
  return { width, height, appliedOrientation, colours: await small(sharp(picture.tiff)) };
}

/**
 * Filling ignores the proportions, so every picture gives the same grid and equal indexes mean
 * equal places.
 */
const small = (picture: Sharp) =>
  picture.resize(100, 100, { fit: 'fill' }).toColourspace('srgb').raw().toBuffer();

const meanDifference = (some: Uint8Array, others: Uint8Array) =>
  some.reduce((sum, value, index) => sum + Math.abs(value - (others[index] ?? 0)), 0) / some.length;

describe.skipIf(!areThere)('a HEIF file', { concurrent: true, timeout: 60_000 }, () => {
  // The point counts in the grid, not in pixels of the decoded picture: an x of 80 is four fifths
  // of the way across, whatever the width.
  it.each<[string, [number, number], [x: number, y: number], number[]]>([
    ['apple-iphone-xr-colorchart.heic', [672, 504], [42, 54], [191, 43, 24]],
    ['apple-iphone-xr-colorchart.heic', [672, 504], [16, 54], [7, 23, 145]],
    [phone, [504, 672], [80, 40], [138, 185, 241]],
    ['canon-eos-r5-10bit-422.hif', [800, 533], [50, 50], [0, 0, 0]],
    [tenBits, [750, 500], [10, 10], [182, 204, 217]],
    ['nokia-8.3-hdr.heif', [658, 493], [20, 10], [148, 158, 159]],
    ['sony-a7cii-rotated.hif', [467, 700], [45, 55], [180, 164, 120]],
  ])('%s becomes a small picture %j that at %j has the colour %j', async (name, size, [x, y], colour) => {
    const { width, height, colours } = await coloursOf(sample(name));
    expect([width, height]).toEqual(size);
    // Rows follow each other with three bytes a point: 42, 54 begins at (5400 + 42) * 3 = 16326.
    const at = (y * 100 + x) * 3;
    expect(meanDifference(colours.subarray(at, at + 3), Uint8Array.from(colour))).toBeLessThan(3);
  });

  // The box "irot" holds quarter turns to the left, "imir" an axis.
  it.each([
    ['irot', 1, 8],
    ['irot', 2, 3],
    ['irot', 3, 6],
    ['imir', 0, 4],
    ['imir', 1, 2],
  ])(
    'with %s %i comes upright, and says that this was EXIF orientation %i',
    async (box, value, orientation) => {
      // Both boxes hold a single byte, so renaming one to the other and setting that byte keeps
      // every length and offset in the file valid.
      const turned = altered(phone, 'irot', (bytes, at) => {
        bytes.write(box, at);
        bytes[at + 4] = value;
      });
      const stored = await decodeHeif(sample(phone), { longEdge: 640 });
      if (!stored.ok) throw new Error(stored.error);
      // The label changes no pixels. sharp then turns them by it, which gives an expected picture
      // that owes nothing to the decoder's own turning.
      const labelled = await sharp(stored.tiff).withMetadata({ orientation }).toBuffer();

      const { appliedOrientation, colours } = await coloursOf(turned);
      expect(appliedOrientation).toBe(orientation);
      expect(meanDifference(colours, await small(sharp(labelled).autoOrient()))).toBeLessThan(2);
    },
  );

  const oddFiles = moreSampleMedia('odd-files');
  it.skipIf(!existsSync(oddFiles))('follows its Exif data where the container names no turn', async () => {
    const turned = await coloursOf(path.join(oddFiles, 'turn-only-in-exif.heic'));
    expect(turned).toMatchObject({ width: 308, height: 666, appliedOrientation: 6 });
  });

  it.skipIf(!existsSync(oddFiles))('is white where it is transparent', async () => {
    const { colours } = await coloursOf(path.join(oddFiles, 'transparent.heic'));
    expect([...colours.subarray(0, 3)]).toEqual([255, 255, 255]);
  });

  it.each([
    [phone, 3024, 4032],
    [tenBits, 1500, 1000],
  ])('%s is edited in 16 bits of the same colours', async (name, width, height) => {
    const picture = await decodeHeifForEditing(sample(name));
    const image = picture.ok && parseNikonSDKRaw16(picture.kvr16);
    if (!image) throw new Error('No picture');
    expect(image).toMatchObject({ width, height });
    const { buffer, byteOffset, byteLength } = image.pixelData;
    // The view begins after the header, so its offset has to be passed on, and the length counts
    // samples of two bytes. sharp takes the depth from the array's type.
    const values = new Uint16Array(buffer, byteOffset, byteLength / 2);
    const shown = sharp(values, { raw: { width, height, channels: 3 } });
    expect(meanDifference(await small(shown), (await coloursOf(sample(name))).colours)).toBeLessThan(2);
  });

  it('in HLG keeps its values for editing', async () => {
    // After the name come two bytes for the primaries and then two for the transfer function,
    // where 18 is HLG. The samples themselves stay as they were.
    const hlg = altered(tenBits, 'nclx', (bytes, at) => bytes.writeUInt16BE(18, at + 6));
    const [kept, converted] = [await decodeHeifForEditing(hlg), await decodeHeifForEditing(sample(tenBits))];
    expect(kept).toMatchObject({ ok: true, isHLG: true });
    expect(converted).toMatchObject({ ok: true, isHLG: false });
    const tiff = await decodeHeif(hlg, { depth: 16 });
    if (!kept.ok || !tiff.ok) throw new Error('No picture');
    // Both buffers are compared from byte 16, past the kvr16 header. The TIFF is cut at the same
    // end because it may go on after the pixels. Equal bytes show that no colour conversion took
    // place.
    expect(kept.kvr16.subarray(16).equals(tiff.tiff.subarray(16, kept.kvr16.length))).toBe(true);
  });

  it.each<[string, string, (whole: Buffer) => Buffer]>([
    ['tiles', phone, (whole) => whole.subarray(0, 400_000)],
    ['a sector within a tile', 'canon-eos-r5-10bit-422.hif', (whole) => whole.fill(0, 800_256, 800_768)],
    ['a sector', tenBits, (whole) => whole.fill(0xff, 51_200, 51_712)],
  ])('that lacks %s can be looked at, but not edited', async (_, name, damage) => {
    const damaged = path.join(folder, `damaged-${name}`);
    writeFileSync(damaged, damage(readFileSync(sample(name))));
    expect(await decodeHeif(damaged, { longEdge: 640 })).toMatchObject({ ok: true, hasGaps: true });
    expect(await decodeHeifForEditing(damaged)).toMatchObject({ ok: false });
  });

  it('that is damaged fails with a reason, and the next is decoded', async () => {
    const whole = readFileSync(sample(tenBits));
    const cut = path.join(folder, 'cut.heic');
    writeFileSync(cut, whole.subarray(0, whole.length / 2));
    // Everything after the name `mdat` is overwritten up to the end of the file, while what lies
    // before it stays as it was.
    const noise = altered(tenBits, 'mdat', (bytes, at) => bytes.fill(0xa5, at + 4));
    const files = [cut, noise, import.meta.filename, path.join(folder, 'missing.heic')];
    for (const file of files)
      expect(await decodeHeif(file), file).toEqual({ ok: false, error: expect.stringMatching(/\w/) });
    expect(await decodeHeif(sample(tenBits))).toMatchObject({ ok: true, width: 1500, hasGaps: false });
  });
});
