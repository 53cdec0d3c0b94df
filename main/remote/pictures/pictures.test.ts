/*
 * Tests the pictures that phones get: the filter text of an edit, previews and thumbnails. Most
 * tests write a real photo, list it in a temporary library and ask the server for it as a phone
 * would. Making thumbnails is replaced by a mock, which lets a test hold the work back and see in
 * what order it begins.
 */
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { range } from 'es-toolkit';
import sharp from 'sharp';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { getThumbnailDataBuffer } from '../../pictures/index.ts';
import { cornersPicture } from '../../pictures/testing/examplePictures.ts';
import {
  editedPreviewCachePath,
  getCachedEntryReadOnly,
  getEditParams,
  openLibrary,
  setEditParams,
  upsertPersistedFiles,
} from '../../store/index.ts';
import { listed } from '../../store/testing/exampleRecords.ts';
import { withTemporaryUserData } from '../../store/testing/temporaryLibrary.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import { fileIdOf } from '../testing/examplePhone.ts';
import { withServer } from '../testing/exampleServer.ts';
import { buildRemoteDevelopFilter } from './developFilter.ts';
import { queueRemoteThumbnails, remoteThumbStatus } from './thumbnails.ts';

// Everything else in the module stays real, so the previews are made from actual pixels.
vi.mock('../../pictures/index.ts', async (original) => ({
  ...(await original()),
  getThumbnailDataBuffer: vi.fn(),
}));

withTemporaryUserData();
beforeEach(() => {
  openLibrary();
  // By default no thumbnail can be made. Tests that need one, or a slow one, set their own result.
  vi.mocked(getThumbnailDataBuffer).mockResolvedValue(null);
});
const server = withServer();

/**
 * The orientation is only written into the metadata, while the pixels stay as drawn. A second call
 * overwrites the same file.
 */
async function addPhoto(orientation: number, width = 60): Promise<string> {
  const filePath = path.join(userDataFolder(), 'photo.jpg');
  writeFileSync(filePath, await cornersPicture(width, 40).withMetadata({ orientation }).jpeg().toBuffer());
  upsertPersistedFiles([listed(filePath, { codecType: 'JPEG' })]);
  return filePath;
}

// A rotation of 0.0005 and a crop size of 99.9995 are too close to the defaults to add a filter.
it('writes the filters of an edit', () => {
  expect(
    buildRemoteDevelopFilter(
      { rotation: 0.0005, cropSize: 99.9995 },
      { sourceOrientation: 6, pixelsUpright: false },
    ),
  ).toBe(
    String.raw`transpose=1,scale=w=1800:h=1800:force_original_aspect_ratio=decrease,lutyuv=y=clip((val-128)*1.0000+128+0\,0\,255),hue=s=1.0000,lutrgb=r=clip(val*1.0000\,0\,255):g=clip(val*1.0000\,0\,255):b=clip(val*1.0000\,0\,255)`,
  );
  // The escaped comma after an expression shows that no further term follows. The last case has
  // upright pixels, so only the user's turn is left.
  const parts: [params: object, part: string][] = [
    [{ exposure: 1, shadows: 50 }, '(val-128)*1.0000+128+22+7*((255-val)/255)*((255-val)/255)\\,'],
    [{ exposure: 10 }, '+128+170\\,'],
    [{ rotation: 10 }, 'rotate=-0.174533:c=black'],
    [{ cropSize: 0 }, 'crop=w=iw*0.010000:'],
    [{ baseRotation90: -1 }, 'transpose=2,scale'],
  ];
  for (const [params, part] of parts)
    expect(buildRemoteDevelopFilter(params, { sourceOrientation: 6, pixelsUpright: true })).toContain(part);
});

// Turned upright, 60 x 40 becomes 40 x 60. At a height of 1800 this is 1200 wide, and the later
// photo of 80 x 40 becomes 900 wide.
it('sends a preview upright, and anew when its file has changed', async () => {
  const address = `/api/preview/${fileIdOf(await addPhoto(6))}`;
  const { bytes, headers } = await server.ask(address);
  expect(headers).toMatchObject({
    'x-kivo-source-orientation': '1',
    'x-kivo-pixels-upright': '1',
    'x-kivo-display-width': '1200',
  });
  // Orientation 6 asks for a clockwise turn, which brings the stored bottom left corner to the top
  // left. The first pixel tells whether that happened.
  const [red = 0, , blue = 0] = await sharp(bytes).raw().toBuffer();
  expect(blue - red).toBeGreaterThan(200);

  await addPhoto(6, 80);
  expect((await server.ask(address)).headers['x-kivo-display-width']).toBe('900');
});

it.each([2, 4, 7])('mirrors a preview whose orientation is %d', async (orientation) => {
  const filePath = await addPhoto(orientation, 60 + 2 * orientation);
  const { bytes } = await server.ask(`/api/preview/${fileIdOf(filePath)}`);
  // Shrinks a picture to one pixel per corner. `autoOrient` applies the original's orientation, so
  // both pictures are compared as a viewer sees them.
  const corners = (picture: Buffer | string) =>
    sharp(picture).autoOrient().resize(2, 2, { fit: 'fill' }).removeAlpha().raw().toBuffer();
  // A precision of -2 allows a difference of less than 50 levels, enough for JPEG losses and
  // scaling.
  const expected = [...(await corners(filePath))].map((level) => expect.closeTo(level, -2));
  expect([...(await corners(bytes))]).toEqual(expected);
});

it("prefers the editor's picture, but not for the frame that is cropped", async () => {
  const filePath = await addPhoto(1);
  setEditParams(filePath, '{"rotation":3}', null);
  const saved = editedPreviewCachePath(filePath, getCachedEntryReadOnly(filePath)?.hash ?? null);
  mkdirSync(path.dirname(saved), { recursive: true });
  await cornersPicture(20, 20).toFile(saved);
  // Gives the saved picture the very time of the edit, so it doesn't count as older than it.
  utimesSync(saved, new Date(), new Date(getEditParams(filePath)?.updatedAt ?? 0));
  const shown = async (query: string) => {
    const { headers } = await server.ask(`/api/preview/${fileIdOf(filePath)}${query}`);
    return [headers['x-kivo-display-width'], headers['x-kivo-rendered-rotation']];
  };
  // The widths tell the sources apart: 20 is the editor's picture with its rotation of 3, and 60
  // is the photo itself, not rotated.
  expect([await shown(''), await shown('?mode=crop-edit')]).toEqual([
    ['20', '3'],
    ['60', '0'],
  ]);
});

it('has a phone come back for a slow thumbnail, which is then the next to be made', async () => {
  await server.ask('/api/filter-options');
  const filePath = await addPhoto(1);
  // Stays pending until the test resolves it, which keeps the running jobs busy and the others in
  // the queue.
  const making = Promise.withResolvers<Buffer>();
  const make = vi.mocked(getThumbnailDataBuffer).mockReturnValue(making.promise);
  // The repeated "1" is already running and the repeated "6" already waits, so neither is added:
  // four run and two wait.
  queueRemoteThumbnails(['1', '2', '3', '4', '5', '6', '1', '6']);
  expect(remoteThumbStatus()).toMatchObject({ running: 4, queuedDepth: 2 });
  expect((await server.ask(`/api/thumbnail/${fileIdOf(filePath)}`)).status).toBe(202);

  make.mockClear();
  making.resolve(Buffer.from('jpeg'));
  expect(String((await server.ask(`/api/thumbnail/${fileIdOf(filePath)}`)).bytes)).toBe('jpeg');
  // The phone's photo overtook "5" and "6", though they were queued earlier. The last call belongs
  // to the phone's second request.
  expect(make.mock.calls.flat()).toEqual([filePath, '5', '6', filePath]);
});

it.each([
  ['soon when its disk was away', () => '/photos/away.nef', 200],
  ['later when it cannot be read', () => addPhoto(1), 202],
])('tries a photo without a thumbnail again %s', async (_when, getPath, status) => {
  // Only the clock is faked. Real timers keep the server and its requests going.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const filePath = await getPath();
  upsertPersistedFiles([listed(filePath)]);
  const ask = async () => (await server.ask(`/api/thumbnail/${fileIdOf(filePath)}`)).status;
  expect(await ask()).toBe(202);
  vi.mocked(getThumbnailDataBuffer).mockResolvedValue(Buffer.from('jpeg'));
  // Five seconds are enough for the missing file to be tried again, but not for the one that
  // exists and gave no thumbnail.
  vi.setSystemTime(Date.now() + 5000);
  expect(await ask()).toBe(status);
});

it('makes only so many thumbnails at once, however many are asked for', async () => {
  await server.ask('/api/filter-options');
  const paths = range(40).map((number) => `/photos/${number}.nef`);
  upsertPersistedFiles(paths.map((filePath) => listed(filePath)));
  const making = Promise.withResolvers<null>();
  const make = vi.mocked(getThumbnailDataBuffer).mockClear().mockReturnValue(making.promise);
  await Promise.all(paths.map((filePath) => server.ask(`/api/thumbnail/${fileIdOf(filePath)}`)));
  // Counted while every job is still held back, so this is the number begun at once.
  const begun = make.mock.calls.length;
  making.resolve(null);
  expect(begun).toBeLessThanOrEqual(16);
});
