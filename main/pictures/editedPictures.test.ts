import { mkdirSync, renameSync, utimesSync } from 'node:fs';
import { setTimeout } from 'node:timers/promises';
import sharp from 'sharp';
import { describe, expect, it, vi } from 'vitest';
import {
  deleteEditParams,
  getCachedEntryReadOnly,
  getEditParams,
  getOrganizeDb,
  setEditParams,
} from '../store/index.ts';
import { ask, eventually, photos, pushedOn, withWindow, writePhoto } from './testing/examplePictures.ts';

withWindow();

const plain = (background: string) =>
  sharp({ create: { width: 30, height: 20, channels: 3, background } })
    .jpeg()
    .toBuffer();

const base64 = (jpeg: Buffer) => jpeg.toString('base64');

/** A blue photo whose edit is red, as its preview and its thumbnail show. */
async function editedPhoto(): Promise<string> {
  mkdirSync(photos('card'));
  const filePath = writePhoto('card/a.jpg', await plain('blue'));
  await ask('regenerate-thumbnails', [filePath]);
  setEditParams(filePath, '{"exposure":1}', null);
  const picture = [filePath, base64(await plain('red')), getEditParams(filePath)?.updatedAt];
  expect(await ask('export:save-edited-preview', ...picture)).toMatchObject({
    ok: true,
    hasThumbnail: false,
  });
  expect(await ask('export:save-edited-thumb', ...picture)).toEqual({ ok: true });
  expect(await ask('export:get-edited-preview', filePath)).toMatchObject({ ok: true, hasThumbnail: true });
  return filePath;
}

async function thumbnailOf(filePath: string): Promise<'red' | 'blue' | 'none'> {
  const { path: thumbPath } = (await ask('get-thumbnail-path', filePath)) as { path: string };
  if (!thumbPath) return 'none';
  const { dominant } = await sharp(thumbPath).stats();
  return dominant.r > dominant.b ? 'red' : 'blue';
}

/** The times of two edits differ by a millisecond at least. */
const changeEdit = async (filePath: string) => {
  await setTimeout(2);
  setEditParams(filePath, '{"exposure":2}', null);
};

describe('the thumbnail of an edited photo that is made anew shows', () => {
  it.each<[what: string, change: (filePath: string) => unknown, shown: 'red' | 'blue', isLost?: boolean]>([
    ['the edit', () => {}, 'red'],
    ['the photo when another edit is stored, as after a paste', changeEdit, 'blue'],
    ['the photo when the edit was removed', deleteEditParams, 'blue'],
    [
      'the photo when a backup has brought back an older edit',
      () => getOrganizeDb().exec('UPDATE edit_params SET updatedAt = updatedAt - 86400000'),
      'blue',
    ],
    [
      'the photo when it has changed, and has the edit drawn once',
      async () => writePhoto('card/a.jpg', await plain('navy'), 5000),
      'blue',
      true,
    ],
  ])('%s', async (_what, change, shown, isLost = false) => {
    const filePath = await editedPhoto();
    await change(filePath);
    for (let time = 0; time < 2; time++) await ask('regenerate-thumbnails', [filePath]);
    expect(await thumbnailOf(filePath)).toBe(shown);
    expect(pushedOn('edited-thumbnail-lost')).toEqual(isLost ? [filePath] : []);
  });
});

it('makes the thumbnail from the stored picture of the edit, whoever has stored that, when its card is seen', async () => {
  mkdirSync(photos('card'));
  const filePath = writePhoto('card/a.jpg', await plain('blue'));
  await ask('regenerate-thumbnails', [filePath]);
  setEditParams(filePath, '{"exposure":1}', null);
  const editedAt = getEditParams(filePath)?.updatedAt ?? 0;
  const saved = await ask('export:save-edited-preview', filePath, await plain('red').then(base64), editedAt);
  expect(saved).toMatchObject({ ok: true, hasThumbnail: false });
  // Earlier versions left the picture's own time.
  const later = new Date(editedAt + 5000);
  utimesSync(Object(saved).path, later, later);
  await ask('prioritize-thumbnails', [filePath]);
  await eventually(() => expect(pushedOn('thumbnail-generated')).toHaveLength(2));
  expect(await thumbnailOf(filePath)).toBe('red');
  expect(pushedOn('edited-thumbnail-lost')).toEqual([]);
});

it('does not go on showing an edit that was removed while the photo was away', async () => {
  const warnings = vi.spyOn(console, 'warn').mockReturnValue();
  const filePath = await editedPhoto();
  renameSync(photos('card'), photos('ejected'));
  await ask('regenerate-thumbnails', [filePath]);
  expect(await thumbnailOf(filePath)).toBe('red');
  deleteEditParams(filePath);
  await ask('regenerate-thumbnails', [filePath]);
  expect(await thumbnailOf(filePath)).toBe('none');
  expect(getCachedEntryReadOnly(filePath)?.thumbPath).toBeNull();
  renameSync(photos('ejected'), photos('card'));
  await expect.poll(() => thumbnailOf(filePath)).toBe('blue');
  warnings.mockRestore();
});
