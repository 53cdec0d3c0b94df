import { mkdirSync, open, rmSync, statSync, truncateSync, utimesSync, writeFileSync } from 'node:fs';
import sharp from 'sharp';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { canMakeHoles } from '../../common/testing/platforms.ts';
import { loadMetadataBatchFromMain } from '../metadata/index.ts';
import { scanFoldersDeltaFromMain } from '../scan/index.ts';
import { addPersistedFolder, batchSetRating, getFileIndexEntry, saveFileLuts } from '../store/index.ts';
import { setVolumeSystem, volumeSystem } from '../volumes/index.ts';
import {
  ask,
  cornersPicture,
  eventually,
  photos,
  pushed,
  pushedOn,
  withWindow,
} from './testing/examplePictures.ts';

vi.mock('node:fs', { spy: true });
withWindow();

const realSystem = volumeSystem();
const root = () => photos('Inbox');
const photo = () => photos('Inbox', 'a.jpg');
/** Scans, and loads the metadata as windows then ask for it. */
async function scan(): Promise<void> {
  await scanFoldersDeltaFromMain([root()]);
  await loadMetadataBatchFromMain([photo()]);
}
const isFetched = () => statSync(photo()).blocks > 0;

beforeEach(() => {
  setVolumeSystem({ ...realSystem, platform: 'darwin' });
  mkdirSync(root());
  addPersistedFolder(root());
});
afterEach(() => {
  setVolumeSystem(realSystem);
  vi.restoreAllMocks();
});

/** Puts a photo there of which only size and time have come. Whoever reads it has it fetched. */
async function putIntoCloud(width: number, height: number): Promise<void> {
  const exif = { IFD0: { Model: `Camera ${width}` } };
  const content = await cornersPicture(width, height).withExif(exif).jpeg().toBuffer();
  const put = (bytes: Buffer | string) => {
    writeFileSync(photo(), bytes);
    truncateSync(photo(), content.length);
    utimesSync(photo(), width, width);
  };
  put('');
  const { open: read } = await vi.importActual<typeof import('node:fs')>('node:fs');
  vi.mocked(open).mockImplementation((...file) => {
    if (file[0] === photo() && !isFetched()) put(content);
    return read(...file);
  });
}

const reported = () => pushedOn('thumbnail-generated').at(-1) as { thumbPath: string | null };

/** The width of the thumbnail that a card gets which has none. It is made once. */
async function askedWidth(): Promise<number> {
  await ask('get-thumbnail-path', photo());
  await eventually(() => expect(reported()).toMatchObject({ success: true }));
  const { thumbPath } = reported();
  expect(await ask('get-thumbnail-path', photo())).toMatchObject({ path: thumbPath });
  return (await sharp(thumbPath ?? '').metadata()).width;
}

describe.skipIf(!canMakeHoles)('a photo that is only in the cloud', () => {
  const addStars = () => batchSetRating([photo()], 4);
  const addLut = () => saveFileLuts({ [photo()]: '/film.cube' });
  it.each([
    ['was changed elsewhere', { isDeleted: false, mark: () => {}, camera: 'Camera 40' }],
    ['with stars was changed elsewhere', { isDeleted: false, mark: addStars, camera: 'Camera 40' }],
    ['has the name of a deleted one', { isDeleted: true, mark: () => {}, camera: null }],
    ['may be a missing one with stars', { isDeleted: true, mark: addStars, camera: 'Camera 40' }],
    ['may be a missing one with a LUT', { isDeleted: true, mark: addLut, camera: 'Camera 40' }],
  ])('and %s is fetched for its card, and not before', async (_how, { isDeleted, mark, camera }) => {
    await putIntoCloud(40, 20);
    await scan();
    expect(await askedWidth()).toBe(40);
    await scan();
    mark();
    if (isDeleted) {
      rmSync(photo());
      await scan();
    }
    await putIntoCloud(30, 60);
    await scan();
    // Has a card in view ask.
    await eventually(() => expect(reported()).toMatchObject({ thumbPath: null }));
    expect(isFetched()).toBe(false);
    expect(await askedWidth()).toBe(30);
    expect(getFileIndexEntry(photo())?.cameraModel).toBe(camera);
    const edited = (await cornersPicture(30, 60).jpeg().toBuffer()).toString('base64');
    expect(await ask('export:save-edited-thumb', photo(), edited, 1)).toEqual({ ok: true });
  });

  it.each([
    ['is new', { isKnown: false }],
    ['was changed elsewhere', { isKnown: true }],
  ])('and %s is tried again after a scan when it could not be fetched', async (_how, { isKnown }) => {
    if (isKnown) {
      await putIntoCloud(40, 20);
      await scan();
      await askedWidth();
      await scan();
    }
    await putIntoCloud(30, 60);
    const fetch = vi.mocked(open).getMockImplementation() ?? open;
    vi.mocked(open).mockImplementation((file, ...how) => fetch(file === photo() ? '' : file, ...how));
    await scan();
    const asked = () => ask('get-thumbnail-path', photo());
    await eventually(async () => expect(await asked()).toMatchObject({ path: '', isComing: false }));
    vi.mocked(open).mockImplementation(fetch);
    pushed.length = 0;
    await scan();
    // As windows do after a scan.
    if (!isKnown) await ask('batch-generate-thumbnails', [photo()], true);
    // Has a card in view ask.
    await eventually(() => expect(reported()).toMatchObject({ thumbPath: null }));
    expect(await askedWidth()).toBe(30);
  });
});
