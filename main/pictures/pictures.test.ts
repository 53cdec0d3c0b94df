import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import path from 'node:path';
import { setImmediate as nextTurn, setTimeout } from 'node:timers/promises';
import sharp from 'sharp';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { NormalizedPreview } from '../../common/library/preview.ts';
import { canMakeHoles } from '../../common/testing/platforms.ts';
import { rawAround } from '../../common/testing/rawAround.ts';
import { syntheticDng } from '../../common/testing/syntheticDng.ts';
import { long, short, tiffWriter } from '../../tests/support/madeUpFiles.ts';
import { scanFoldersDeltaFromMain } from '../scan/index.ts';
import {
  addPersistedFolder,
  batchSetRating,
  clearCachedMetadata,
  getCachedEntryReadOnly,
  getFileIndexEntry,
  getOrganizeDb,
  getThumbnailDir,
} from '../store/index.ts';
import { THREADS_IN_LINE } from '../threads.ts';
import { setUserDataFolder } from '../userDataFolder.ts';
import { askDisk, diskOf, setVolumeSystem, volumeSystem } from '../volumes/index.ts';
import {
  ask,
  cornersPicture,
  eventually,
  photos,
  pushed,
  pushedOn,
  withWindow,
  writePhoto,
} from './testing/examplePictures.ts';
import { verifyOutputUpright } from './uprightness.ts';

withWindow();

/** What a card gets once the thumbnail is there. */
async function shownThumbnail(filePath: string) {
  await ask('get-thumbnail-path', filePath);
  await eventually(() => expect(pushedOn('thumbnail-generated')).toHaveLength(1));
  return (await ask('get-thumbnail-path', filePath)) as { path: string; preRotated: boolean };
}

/** The colours of the four corners, after the turn. */
async function cornersOf(picture: Buffer | string, orientation: number): Promise<string> {
  const tagged = await sharp(picture).withMetadata({ orientation }).toBuffer();
  const upright = await sharp(tagged).autoOrient().toBuffer();
  const pixels = await sharp(upright).resize(2, 2, { fit: 'fill', kernel: 'nearest' }).raw().toBuffer();
  return Array.from(pixels, (sample) => (sample > 100 ? 1 : 0)).join('');
}
const UPRIGHT = '100010001111';

describe('thumbnails and large previews', () => {
  const orientations = [1, 2, 3, 4, 5, 6, 7, 8];
  const turns = ['none', 'flop', 'half', 'flip', 'transpose', 'left', 'transverse', 'right'];

  /** The picture as a camera stores it that is held this way. */
  async function heldLike(orientation: number): Promise<Buffer> {
    const upright = await cornersPicture(orientation > 4 ? 200 : 300, orientation > 4 ? 300 : 200)
      .png()
      .toBuffer();
    const turned = {
      none: sharp(upright),
      flop: sharp(upright).flop(),
      half: sharp(upright).rotate(180),
      flip: sharp(upright).flip(),
      transpose: sharp(await sharp(upright).rotate(90).toBuffer()).flop(),
      left: sharp(upright).rotate(270),
      transverse: sharp(await sharp(upright).rotate(270).toBuffer()).flop(),
      right: sharp(upright).rotate(90),
    }[turns[orientation - 1] ?? ''];
    if (!turned) throw new Error(`No turn for orientation ${orientation}`);
    return turned.jpeg().withMetadata({ orientation }).toBuffer();
  }

  it.each(orientations)(
    'are upright after the turn that they ask for: orientation %i',
    async (orientation) => {
      const jpeg = await heldLike(orientation);
      const filePath = writePhoto('a.jpg', jpeg);
      const raw = writePhoto('b.raf', rawAround(jpeg));

      for (const each of [filePath, raw]) {
        pushed.length = 0;
        const thumbnail = await shownThumbnail(each);
        expect(getFileIndexEntry(each)?.orientation).toBe(orientation);
        expect(await cornersOf(thumbnail.path, thumbnail.preRotated ? 1 : orientation)).toBe(UPRIGHT);

        const preview = (await ask('get-normalized-preview', each)) as NormalizedPreview;
        const { dataUrl, pixelsUpright, sourceOrientation, displayWidth, displayHeight } = preview;
        const pixels = Buffer.from(dataUrl.split(',')[1] ?? '', 'base64');
        // Windows turn the preview, so its own data must not have it turned once more.
        expect((await sharp(pixels).metadata()).orientation ?? 1).toBe(1);
        expect(await cornersOf(pixels, pixelsUpright ? 1 : sourceOrientation)).toBe(UPRIGHT);
        expect([displayWidth, displayHeight]).toEqual(orientation > 4 ? [200, 300] : [300, 200]);
      }
    },
  );

  it('know a preview that the camera has turned already', async () => {
    const turned = await cornersPicture(200, 300).jpeg().withMetadata({ orientation: 6 }).toBuffer();
    const thumbnail = await shownThumbnail(writePhoto('a.raf', rawAround(turned)));
    expect(thumbnail.preRotated).toBe(true);
  });

  it('keep their turn when the file is read anew', async () => {
    const filePath = writePhoto('a.jpg', await heldLike(6));
    expect((await shownThumbnail(filePath)).preRotated).toBe(false);
    clearCachedMetadata([filePath]);
    expect(await ask('get-thumbnail-path', filePath)).toMatchObject({ preRotated: false });
  });

  it('show the colours of an Adobe RGB picture without a profile', async () => {
    const green = sharp({ create: { width: 8, height: 8, channels: 3, background: '#64c864' } }).jpeg({
      quality: 100,
    });
    const plain = writePhoto('plain.jpg', await green.toBuffer());
    const wide = writePhoto('wide.jpg', await green.withExif({ IFD2: { ColorSpace: '2' } }).toBuffer());
    const [plainRed = 0, wideRed = 0] = await Promise.all(
      [plain, wide].map(async (filePath) => {
        const dataUrl = String(await ask('get-thumbnail', filePath));
        const pixels = await sharp(Buffer.from(dataUrl.split(',')[1] ?? '', 'base64'))
          .raw()
          .toBuffer();
        return pixels[0];
      }),
    );
    expect(plainRed).toBeGreaterThan(95);
    expect(wideRed).toBeLessThan(30);
  });
});

it.each([
  [6, 480, 640, false, true],
  [6, 640, 480, true, false],
  [8, 640, 640, true, true],
  [3, 640, 480, false, true],
])('orientation %i at %i by %i', async (orientation, width, height, claimed, expected) => {
  const jpeg = await cornersPicture(width, height).jpeg().toBuffer();
  expect(verifyOutputUpright(jpeg, orientation, claimed)).toBe(expected);
});

describe('a file', () => {
  it('without a picture fails once, until it changes or a retry is asked for', async () => {
    const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const filePath = writePhoto('a.nef', 'nothing');
    const reports = (count: number) =>
      eventually(() =>
        expect(pushedOn('thumbnail-generated')).toEqual(
          Array(count).fill({ filePath, success: false, thumbPath: null, preRotated: false }),
        ),
      );
    expect(await ask('get-thumbnail-path', filePath)).toMatchObject({ isComing: true });
    await reports(1);
    expect(warnings).toHaveBeenLastCalledWith(expect.stringContaining('no preview'));

    // As a card does whenever it hears of the failure.
    expect(await ask('get-thumbnail-path', filePath)).toMatchObject({ isComing: false });
    await ask('batch-generate-thumbnails', [filePath], false);
    await ask('batch-generate-thumbnails', [filePath], true);
    await reports(2);
    writePhoto('a.nef', 'nothing else');
    await ask('get-thumbnail-path', filePath);
    await reports(3);
    warnings.mockRestore();
  });

  it.each([
    ['that is replaced', { isListed: false }],
    ['with stars that another program has saved since the last scan', { isListed: true }],
  ])('%s gets another thumbnail when it is regenerated', async (_which, { isListed }) => {
    mkdirSync(photos('card'));
    const filePath = writePhoto('card/a.png', await cornersPicture(40, 20).png().toBuffer());
    if (isListed) {
      addPersistedFolder(photos('card'));
      await scanFoldersDeltaFromMain([photos('card')]);
      batchSetRating([filePath], 4);
    }
    const { path: before } = await shownThumbnail(filePath);
    writePhoto('card/a.png', await cornersPicture(20, 40).png().toBuffer(), 2_000);
    await ask('regenerate-thumbnails', [filePath]);

    const { path: after } = (await ask('get-thumbnail-path', filePath)) as { path: string };
    expect(await sharp(after).metadata()).toMatchObject({ width: 20, height: 40 });
    expect(after).not.toBe(before);
    expect(pushedOn('regenerate-thumbnails-progress')).toContainEqual({ current: 1, total: 1 });
    expect(pushed.at(-1)?.channel).toBe('regenerate-thumbnails-complete');
  });

  it('keeps its thumbnail when that of another in its place is regenerated before the next scan', async () => {
    mkdirSync(photos('card'));
    addPersistedFolder(photos());
    const filePath = writePhoto('card/a.png', await cornersPicture(40, 20).png().toBuffer());
    await scanFoldersDeltaFromMain([photos()]);
    batchSetRating([filePath], 4);
    await shownThumbnail(filePath);

    renameSync(photos('card'), photos('old'));
    mkdirSync(photos('card'));
    writePhoto('card/a.png', await cornersPicture(20, 40).png().toBuffer(), 2_000);
    await ask('regenerate-thumbnails', [filePath]);
    await scanFoldersDeltaFromMain([photos()]);
    const { path: kept } = (await ask('get-thumbnail-path', photos('old/a.png'))) as { path: string };
    expect(await sharp(kept).metadata()).toMatchObject({ width: 40, height: 20 });
  });

  it('that a camera has written over gets a fresh thumbnail with the next scan', async () => {
    mkdirSync(photos('card'));
    addPersistedFolder(photos('card'));
    const filePath = writePhoto('card/a.png', await cornersPicture(40, 20).png().toBuffer());
    await scanFoldersDeltaFromMain([photos('card')]);
    await shownThumbnail(filePath);

    writePhoto('card/a.png', await cornersPicture(20, 40).png().toBuffer(), 2_000);
    await scanFoldersDeltaFromMain([photos('card')]);
    await eventually(() => expect(pushedOn('thumbnail-generated')).toHaveLength(2));
    const fresh = getCachedEntryReadOnly(filePath)?.thumbPath ?? '';
    expect(await sharp(fresh).metadata()).toMatchObject({ width: 20, height: 40 });
    const thumbnails = () => readdirSync(getThumbnailDir()).filter((name) => name.endsWith('.jpg'));
    await eventually(() => expect(thumbnails()).toEqual([path.basename(fresh)]));
  });

  it.each([
    ['waits for its disk', { isStuck: false, successes: [true] }],
    ['does not answer', { isStuck: true, successes: [false, true] }],
  ])(
    'that %s for more than a minute gets its thumbnail all the same',
    async (_how, { isStuck, successes }) => {
      vi.spyOn(console, 'warn').mockImplementation(() => {});
      const filePath = writePhoto('a.jpg', await cornersPicture(40, 20).jpeg().toBuffer());
      const system = volumeSystem();
      setVolumeSystem({ ...system, access: async () => {} });
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
      const disk = diskOf(filePath);
      const resume = disk.pauseThumbnails();
      const { promise: answer, resolve } = Promise.withResolvers<void>();
      if (isStuck) void askDisk(filePath, () => answer, 'content');
      await ask('get-thumbnail-path', filePath);
      for (let second = 0; second < 100; second++) {
        await vi.advanceTimersByTimeAsync(1_000);
        // The real disk answers in real time.
        do await nextTurn();
        while (disk.asked().length > Number(isStuck));
      }
      vi.useRealTimers();
      setVolumeSystem(system);
      resolve();
      resume();
      const reports = successes.map((success) => ({ success }));
      await eventually(() => expect(pushedOn('thumbnail-generated')).toMatchObject(reports));
      vi.restoreAllMocks();
    },
  );

  it('keeps its thumbnail while its disk is absent, and loses it when it is deleted', async () => {
    const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const card = photos('card');
    const picture = await cornersPicture(40, 20).jpeg().toBuffer();
    mkdirSync(card);
    writePhoto('card/other.jpg', picture);
    const filePath = writePhoto('card/a.jpg', picture);
    const { path: thumbPath } = await shownThumbnail(filePath);

    renameSync(card, photos('ejected'));
    await ask('regenerate-thumbnails', [filePath]);
    expect(pushedOn('thumbnail-generated').at(-1)).toMatchObject({ filePath, success: true, thumbPath });

    renameSync(photos('ejected'), card);
    rmSync(filePath);
    await ask('regenerate-thumbnails', [filePath]);
    expect(pushedOn('thumbnail-generated').at(-1)).toMatchObject({ success: false, thumbPath: null });
    expect(getCachedEntryReadOnly(filePath)?.thumbPath).toBeNull();
    warnings.mockRestore();
  });
});

/** A TIFF of one strip without any data. */
function emptyTiff(width: number, bits: number): Buffer {
  const file = tiffWriter('II');
  const entries = [long(256, width), long(257, width), short(258, bits), short(259, 5), short(262, 1)];
  return file.file(file.directory([...entries, long(273, 8), short(277, 1), long(278, width), long(279, 0)]));
}

/** One pixel. */
const jpegLs = Buffer.from('ffd8fff7000b080001000101110000ffda0008010100000000ff00ffd9', 'hex');

/** A photo of which the end is missing, as after a broken copy. */
async function cutJpeg(): Promise<Buffer> {
  const whole = await cornersPicture(400, 300).jpeg().toBuffer();
  return whole.subarray(0, whole.length / 2);
}

describe('a large preview', () => {
  beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));
  afterEach(() => void vi.restoreAllMocks());

  it('is smaller than a picture that is too long for a JPEG', async () => {
    const background = 'teal';
    const wide = sharp({ create: { width: 70_000, height: 100, channels: 3, background } }).png();
    const filePath = writePhoto('wide.png', await wide.toBuffer());
    expect(await ask('prepare-preview', filePath)).toMatchObject({ ok: true, displayWidth: 65_500 });
  });

  it('has an end, without which pages show no JPEG', async () => {
    const preview = await ask('get-preview', writePhoto('a.jpg', await cutJpeg()));
    expect(Buffer.from(String(preview).split(',')[1] ?? '', 'base64').subarray(-2)).toEqual(
      Buffer.from('ffd9', 'hex'),
    );
  });

  it('is made anew of a photo that was turned and has kept its time', async () => {
    for (const [width, height] of [
      [60, 20],
      [20, 60],
    ] as const) {
      const filePath = writePhoto('a.jpg', await cornersPicture(width, height).jpeg().toBuffer());
      expect(await ask('prepare-preview', filePath)).toMatchObject({ displayWidth: width });
    }
  });

  it('is developed at half the size of a very large sensor', async () => {
    const filePath = writePhoto('a.dng', syntheticDng({ width: 10_400, height: 96 }));
    expect(await ask('prepare-preview', filePath)).toMatchObject({ ok: true, displayWidth: 5200 });
  });

  it.each([
    ['tooLarge', emptyTiff(40_000, 8)],
    ['unsupported', emptyTiff(40, 12)],
    ['unsupported', jpegLs],
    ['damaged', 'no picture at all'],
  ])('that there is not tells why: %s', async (failure, content) => {
    expect(await ask('prepare-preview', writePhoto('a.tif', content))).toEqual({ ok: false, failure });
  });
});

it('shows pages no picture outside the library', async () => {
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const elsewhere = photos('private.jpg');
  await cornersPicture(40, 20).toFile(elsewhere);
  const userData = photos('data');
  setUserDataFolder(userData);
  mkdirSync(userData);
  expect(await ask('get-preview', elsewhere)).toBe('');
  expect(await ask('get-thumbnail', elsewhere)).toBe('');
  addPersistedFolder(photos());
  expect(await ask('get-preview', elsewhere)).not.toBe('');
  warnings.mockRestore();
});

it('shows a photo although the library can not be written to, as on a full disk', async () => {
  const complaints = vi.spyOn(console, 'error').mockReturnValue();
  const filePath = writePhoto('a.jpg', await cornersPicture(30, 20).jpeg().toBuffer());
  getOrganizeDb().pragma('query_only = 1');
  const shown = (await ask('get-normalized-preview', filePath)) as NormalizedPreview;
  getOrganizeDb().pragma('query_only = 0');
  expect(shown).toMatchObject({ dataUrl: expect.stringMatching(/^data:image/), displayWidth: 30 });
  complaints.mockRestore();
});

it('shares one generation among all who ask for a thumbnail', async () => {
  const filePath = writePhoto('a.jpg', await cornersPicture(3000, 2000).jpeg().toBuffer());
  const answers = await Promise.all([1, 2, 3].map(() => ask('get-thumbnail', filePath)));
  expect(new Set(answers).size).toBe(1);
  expect(String(answers[0])).toMatch(/^data:image\/jpeg/);
});

it('opens a photo while as many thumbnails as the disk may read at a time never come to their end', async () => {
  const filePath = writePhoto('a.jpg', await cornersPicture(40, 20).jpeg().toBuffer());
  const { promise: others, resolve } = Promise.withResolvers<void>();
  const reading = Array.from({ length: THREADS_IN_LINE.content }, () =>
    askDisk(filePath, () => others, 'thumbnail'),
  );
  expect(await ask('prepare-preview', filePath)).toMatchObject({ ok: true });
  resolve();
  await Promise.all(reading);
});

it.each([
  ['photo', 'a.jpg', (jpeg: Buffer) => jpeg],
  ["RAW file's preview", 'a.raf', rawAround],
])('reads no %s for a thumbnail while the user waits for something else', async (_what, name, contentOf) => {
  const filePath = writePhoto(name, contentOf(await cornersPicture(200, 100).jpeg().toBuffer()));
  const resume = diskOf(filePath).pauseThumbnails();
  await ask('get-thumbnail-path', filePath);
  await setTimeout(300);
  expect(pushedOn('thumbnail-generated')).toEqual([]);
  resume();
  await eventually(() => expect(pushedOn('thumbnail-generated')).toMatchObject([{ success: true }]));
});

it.skipIf(!canMakeHoles)(
  'leaves the disk to the user also after a thumbnail of a file that is too large for the memory',
  async () => {
    const content = await cornersPicture(200, 100).jpeg().toBuffer();
    const [large = '', ...others] = [...'abcde'].map((name) => writePhoto(`${name}.jpg`, content));
    truncateSync(large, 2 ** 28 + 1);
    const resume = diskOf(large).pauseThumbnails();
    for (const filePath of [large, ...others]) await ask('get-thumbnail-path', filePath);
    await setTimeout(500);
    expect(pushedOn('thumbnail-generated')).toMatchObject([{ filePath: large, success: true }]);
    resume();
    await eventually(() => expect(pushedOn('thumbnail-generated')).toHaveLength(5));
  },
);

it('shrinks thumbnails that are too large', async () => {
  const inCache = (name: string) => path.join(getThumbnailDir(), name);
  writeFileSync(inCache('large_thumb.jpg'), await cornersPicture(1280, 960).jpeg().toBuffer());
  writeFileSync(inCache('small_thumb.jpg'), await cornersPicture(640, 480).jpeg().toBuffer());
  writeFileSync(inCache('torn_thumb.jpg'), 'torn');
  writeFileSync(inCache('other.jpg'), '');
  writeFileSync(inCache('vexa_thumb_17_1.jpg'), 'torn');
  await ask('compress-thumbnail-cache');
  await eventually(() =>
    expect(pushedOn('compress-thumbnail-complete')).toEqual([{ compressed: 1, skipped: 2 }]),
  );
  expect(pushedOn('compress-thumbnail-progress')).toEqual([{ current: 0, total: 3 }]);
  expect(await sharp(readFileSync(inCache('large_thumb.jpg'))).metadata()).toMatchObject({ width: 640 });
  expect(existsSync(inCache('other.jpg'))).toBe(true);
  expect(existsSync(inCache('vexa_thumb_17_1.jpg'))).toBe(false);
});
