import { mkdirSync, renameSync } from 'node:fs';
import { setTimeout } from 'node:timers/promises';
import sharp from 'sharp';
import { describe, expect, it, vi } from 'vitest';
import { deleteEditParams, getCachedEntryReadOnly, getEditParams, setEditParams } from '../store/index.ts';
import { ask, photos, withWindow, writePhoto } from './testing/examplePictures.ts';

withWindow();

const plain = (background: string) =>
  sharp({ create: { width: 30, height: 20, channels: 3, background } })
    .jpeg()
    .toBuffer();

/** A blue photo whose edit is red, as its preview and its thumbnail show. */
async function editedPhoto(): Promise<string> {
  mkdirSync(photos('card'));
  const filePath = writePhoto('card/a.jpg', await plain('blue'));
  await ask('regenerate-thumbnails', [filePath]);
  setEditParams(filePath, '{"exposure":1}', null);
  const picture = [filePath, (await plain('red')).toString('base64'), getEditParams(filePath)?.updatedAt];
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
  it.each<[what: string, change: (filePath: string) => unknown, shown: 'red' | 'blue']>([
    ['the edit', () => {}, 'red'],
    ['the photo when another edit is stored, as after a paste', changeEdit, 'blue'],
    ['the photo when the edit was removed', deleteEditParams, 'blue'],
    [
      'the photo when another has replaced it',
      async () => writePhoto('card/a.jpg', await plain('navy'), 5000),
      'blue',
    ],
  ])('%s', async (_what, change, shown) => {
    const filePath = await editedPhoto();
    await change(filePath);
    await ask('regenerate-thumbnails', [filePath]);
    expect(await thumbnailOf(filePath)).toBe(shown);
  });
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
