/*
 * Sends requests through `answerMediaRequest` against a real library and real files in a temporary
 * folder, and checks status, headers and bytes. The files are set up once and shared by the tests,
 * so the later ones write only to names that no earlier test reads. Refusals come in two kinds:
 * 403 when the lookup finds nothing that may be shown, and 404 when it throws. The last two tests
 * need no request and check address parsing and the type table directly.
 */
import { mkdirSync, readdirSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { STILL_RAW_EXTENSIONS } from '../../common/library/mediaKinds.ts';
import { canMakeLinks, isWindows } from '../../common/testing/platforms.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import {
  addPersistedFolder,
  closeLibrary,
  getThumbnailDir,
  openLibrary,
  upsertPersistedFiles,
} from '../store/index.ts';
import { listed } from '../store/testing/exampleRecords.ts';
import { setUserDataFolder } from '../userDataFolder.ts';
import { answerMediaRequest } from './index.ts';
import { filePathIn } from './mediaFile.ts';
import { mediaTypeOf } from './mediaTypes.ts';

const root = makeTemporaryFolder();
const folder = path.join(root, 'Photos');
const inFolder = (name: string) => path.join(folder, name);
/**
 * The pattern repeats every 251 bytes, a prime, so a block skipped or sent twice shows up in the
 * comparison, unless its size is a multiple of 251.
 */
const clip = Buffer.from(Array.from({ length: 3_000_000 }, (_, index) => index % 251));

/**
 * The whole path is encoded into one segment, slashes included, so that `%`, `#` and `?` in a name
 * are not taken for parts of the address.
 */
const ask = (name: string, headers: Record<string, string> = {}, method = 'GET') =>
  answerMediaRequest(
    new Request(`kivoma-video://media/${encodeURIComponent(inFolder(name))}`, { method, headers }),
  );

/**
 * Windows allows no `?` in file names. The capital extension also checks that types are found
 * whatever the case.
 */
const ODD_NAME = isWindows ? '50 % größer#.JPG' : '50 % größer#?.JPG';

beforeAll(() => {
  setUserDataFolder(path.join(root, 'data'));
  openLibrary();
  addPersistedFolder(folder);
  // `A001.NEV` is listed but never written: its record is what sets the two unlisted `A001` videos
  // apart from `unlisted.mp4`, which is refused.
  const clips = ['clip.mp4', 'link.mov', 'replaced.mp4', 'A001.NEV'];
  upsertPersistedFiles(clips.map((name) => listed(inFolder(name), { folderPath: folder })));
  mkdirSync(folder);
  for (const name of ['A001.MP4', 'A001_proxy.mp4', 'unlisted.mp4']) writeFileSync(inFolder(name), 'clip');
  writeFileSync(path.join(getThumbnailDir(), 'thumb.jpg'), 'thumbnail');
  // Lies beside the folder, yet its path begins with the folder's path, so comparing bare strings
  // would let it through.
  writeFileSync(path.join(root, 'Photos.jpg'), 'private');
  writeFileSync(inFolder('clip.mp4'), clip);
  writeFileSync(inFolder(ODD_NAME), 'picture');
  writeFileSync(inFolder('empty.jpg'), '');
  writeFileSync(inFolder('cache.db'), 'secret');
  symlinkSync(inFolder('cache.db'), inFolder('link.jpg'));
  symlinkSync(inFolder('clip.mp4'), inFolder('link.mov'));
  mkdirSync(inFolder('folder.jpg'));
});
afterAll(() => closeLibrary());

describe('the media scheme', () => {
  // `end` is exclusive, whereas the header names the last byte: 1000000-2500000 gives `end`
  // 2500001 and a length of 1500001. Ranges that are backwards or multiple are ignored and get the
  // whole file; those that select no byte get 416.
  it.each([
    [undefined, 200, 0, 3_000_000, null],
    ['bytes=0-', 206, 0, 3_000_000, 'bytes 0-2999999/3000000'],
    ['bytes=1000000-2500000', 206, 1_000_000, 2_500_001, 'bytes 1000000-2500000/3000000'],
    ['bytes=2999999-9999999', 206, 2_999_999, 3_000_000, 'bytes 2999999-2999999/3000000'],
    ['bytes=-5', 206, 2_999_995, 3_000_000, 'bytes 2999995-2999999/3000000'],
    ['bytes=-9999999', 206, 0, 3_000_000, 'bytes 0-2999999/3000000'],
    ['bytes=3000000-', 416, 0, 0, 'bytes */3000000'],
    ['bytes=-0', 416, 0, 0, 'bytes */3000000'],
    ['bytes=5-2', 200, 0, 3_000_000, null],
    ['bytes=0-1,5-6', 200, 0, 3_000_000, null],
  ])('answers the range %s with %i', async (range, status, start, end, contentRange) => {
    const answer = await ask('clip.mp4', range ? { range } : {});
    expect(answer.status).toBe(status);
    expect(answer.headers.get('content-range')).toBe(contentRange);
    expect(answer.headers.get('content-length')).toBe(String(end - start));
    expect(clip.subarray(start, end).equals(await answer.bytes())).toBe(true);
  });

  // Names are relative to the folder. `link.mov` gets the type of the clip it leads to, not the
  // `video/quicktime` of its own ending.
  it.for<[name: string, status: number, type: string | null]>([
    [ODD_NAME, 200, 'image/jpeg'],
    ['empty.jpg', 200, 'image/jpeg'],
    ['link.mov', 200, 'video/mp4'],
    ['../data/cache/thumbnails/thumb.jpg', 200, 'image/jpeg'],
    ['../Photos.jpg', 403, null],
    ['A001.MP4', 200, 'video/mp4'],
    ['A001_proxy.mp4', 200, 'video/mp4'],
    ['unlisted.mp4', 403, null],
    ['cache.db', 403, null],
    ['link.jpg', 403, null],
    ['folder.jpg', 403, null],
    ['clip.mp4/../cache.db', 403, null],
    ['missing.jpg', 404, null],
    ['cache.db\0.jpg', 404, null],
  ])('answers %j with %i', async ([name, status, type], { skip }) => {
    skip(name.startsWith('link') && !canMakeLinks);
    const answer = await ask(name);
    expect(answer.status).toBe(status);
    expect(answer.headers.get('content-type')).toBe(type);
    await answer.bytes();
  });

  it('describes a file without sending it', async () => {
    const answer = await ask('clip.mp4', {}, 'HEAD');
    expect(answer.headers.get('content-length')).toBe('3000000');
    expect(answer.body).toBeNull();
  });

  it('lets a picture be kept only until it is rewritten', async () => {
    writeFileSync(inFolder('thumb.jpg'), 'first');
    const etag = (await ask('thumb.jpg')).headers.get('etag') ?? '';
    expect((await ask('thumb.jpg', { 'if-none-match': etag })).status).toBe(304);

    // Both texts have five bytes, so the size can't tell them apart. Setting the time back to 1970
    // makes it differ even if both writes fall within one tick of the clock.
    writeFileSync(inFolder('thumb.jpg'), 'other');
    utimesSync(inFolder('thumb.jpg'), 1, 1);
    expect(await (await ask('thumb.jpg', { 'if-none-match': etag })).text()).toBe('other');
    expect((await ask('thumb.jpg', { 'if-range': etag, range: 'bytes=0-1' })).status).toBe(200);
  });

  it('never mixes two versions of a file in one answer', async () => {
    writeFileSync(inFolder('replaced.mp4'), clip);
    const reader = (await ask('replaced.mp4')).body?.getReader();
    await reader?.read();
    // Status and length have been sent by now, so an error in the stream is the only way left to
    // tell the page.
    writeFileSync(inFolder('replaced.mp4'), Buffer.alloc(clip.length + 1));
    await expect(reader?.read()).rejects.toThrow('changed');
  });

  // Windows has no folder that lists the open files.
  it.skipIf(isWindows)('holds no file open for a page that stopped reading', async () => {
    // Listing the folder opens a descriptor itself, but both counts include it.
    const openFiles = () => readdirSync('/dev/fd').length;
    const before = openFiles();
    // By turns, an answer is never read, read once and left, or read once and cancelled. Each way
    // comes up at least 16 times, so one that kept its files open would exceed the limit of 10.
    for (let index = 0; index < 50; index++) {
      const reader = (await ask('clip.mp4')).body?.getReader();
      if (index % 3 > 0) await reader?.read();
      if (index % 3 > 1) await reader?.cancel();
    }
    expect(openFiles() - before).toBeLessThan(10);
  });

  it.each([
    ['darwin', 'kivoma-video://media/%2FVolumes%2FCard%201%2Fa.mov?v=2', '/Volumes/Card 1/a.mov'],
    ['darwin', 'kivoma-video://media/Volumes/Card%201/a.mov', '/Volumes/Card 1/a.mov'],
    ['win32', 'kivoma-video://media/C%3A%5Cclips%5Ca.mp4', 'C:\\clips\\a.mp4'],
    ['win32', 'kivoma-video://media/C:/clips/a.mp4', 'C:/clips/a.mp4'],
    ['win32', 'kivoma-video://media/%5C%5Cnas%5Cclips%5Ca.mp4', '\\\\nas\\clips\\a.mp4'],
  ] as const)('finds the path on %s in %s', (platform, address, filePath) => {
    expect(filePathIn(address, platform)).toBe(filePath);
  });

  it('has a type for every RAW file', () => {
    // The `a` is needed because `path.extname` finds no extension in a bare `.nef`. Filtering
    // makes a failure name the extensions that lack a type.
    expect(STILL_RAW_EXTENSIONS.filter((extension) => !mediaTypeOf(`a${extension}`))).toEqual([]);
  });
});
