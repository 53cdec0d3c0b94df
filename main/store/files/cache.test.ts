import { existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import { library } from '../connection.ts';
import { createEditVariant, getAllRatings, setRating } from '../marks/index.ts';
import { openLibrary } from '../open.ts';
import { getSetting, setSetting } from '../settings.ts';
import { listed, positioned, seen } from '../testing/exampleRecords.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { clearCachedMetadata, resetLibrary } from './cacheClearing.ts';
import { getCachedEntryReadOnly, getPixelsUpright, setPixelsUpright } from './cachedEntries.ts';
import { setCachedEntry, setCachedThumbnail } from './cacheWrites.ts';
import { deleteDerivedFiles, editedPreviewCachePath, getThumbnailDir } from './derivedFiles.ts';
import { getAllGpxAssignmentPaths, setGpxAssignments } from './gpxAssignments.ts';
import { getPersistedFiles, upsertPersistedFile } from './listing.ts';

withTemporaryUserData();
beforeEach(openLibrary);

const filePath = '/photos/a.nef';
const hash = 'a'.repeat(64);
const thumbnail = { ...seen(filePath), thumbPath: '/t.jpg', preRotated: true, orientation: null };
const storedMetadata = () => JSON.parse(getCachedEntryReadOnly(filePath)?.metadata ?? 'null');

it('never erases with a null', () => {
  setCachedEntry(seen(filePath, { thumbPath: '/t.jpg', metadata: '{"codec":"NEF"}' }));
  setCachedEntry(seen(filePath, { fileSize: 2 }));
  expect(getCachedEntryReadOnly(filePath)).toMatchObject({
    fileSize: 2,
    thumbPath: '/t.jpg',
    metadata: '{"codec":"NEF"}',
  });
});

it.each([
  ['a full record', { codec: 'NEF', orientation: 6 }, { codec: 'NEF', orientation: 6, preRotated: true }],
  ['a record not read from the file', { orientation: 6 }, { orientation: 6 }],
  ['no record', null, null],
])('notes the orientation of a thumbnail only in full metadata: %s', (_, before, after) => {
  setCachedEntry(seen(filePath, { metadata: before && JSON.stringify(before) }));
  setCachedThumbnail(thumbnail);
  expect(storedMetadata()).toEqual(after);
});

it('stores what was read from a file also when the index fails', () => {
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  library().exec('ALTER TABLE file_index RENAME COLUMN iso TO gone');
  setCachedEntry(seen(filePath, { metadata: '{"codec":"NEF"}' }));
  expect(storedMetadata()).toEqual({ codec: 'NEF' });
  expect(complaints).toHaveBeenCalledOnce();
  complaints.mockRestore();
});

it('distinguishes turned pixels from unknown ones', () => {
  setPixelsUpright(filePath, false);
  expect(getPixelsUpright(filePath)).toBeNull();
  setCachedEntry(seen(filePath));
  setPixelsUpright(filePath, false);
  expect(getPixelsUpright(filePath)).toBe(false);
  clearCachedMetadata([filePath]);
  expect(getPixelsUpright(filePath)).toBeNull();
});

it('resets the cache, and keeps the listing and the marks of the files', async () => {
  upsertPersistedFile(listed(filePath));
  setCachedThumbnail(thumbnail);
  const variant = `kivoma-variant://${createEditVariant(filePath).variantId}`;
  setGpxAssignments([positioned(filePath)]);
  setRating(filePath, 4);
  setRating(variant, 5);
  setSetting('fileLuts', '{}');
  setSetting('uiStateV3', '{}');
  makeScrubStrip(hash);
  writeFileSync(editedPreviewCachePath(filePath, null), '');

  await resetLibrary();

  expect(getCachedEntryReadOnly(filePath)).toBeNull();
  expect(getPersistedFiles()).toHaveLength(1);
  expect(getAllGpxAssignmentPaths()).toEqual([filePath]);
  expect(getAllRatings()).toEqual({ [filePath]: 4 });
  expect([getSetting('fileLuts'), getSetting('uiStateV3')]).toEqual([null, '{}']);
  expect(readdirSync(getThumbnailDir())).toEqual([]);
  expect(existsSync(editedPreviewCachePath(filePath, null))).toBe(false);
});

it('deletes what was made from a file, and nothing that a damaged row may name', async () => {
  const strip = makeScrubStrip(hash);
  const thumbPath = path.join(getThumbnailDir(), `${hash}_nefsdkv2_thumb.jpg`);
  const preview = editedPreviewCachePath(filePath, hash);
  const photo = path.join(getThumbnailDir(), '..', 'photo.jpg');
  const elsewhere = makeScrubStrip('../elsewhere');
  for (const file of [thumbPath, preview, photo]) writeFileSync(file, '');

  await deleteDerivedFiles([
    { filePath, hash, thumbPath },
    { filePath: '/b', hash: '../elsewhere', thumbPath: photo },
    { filePath: '/c', hash: null, thumbPath: `${getThumbnailDir()}/..` },
  ]);
  expect([strip, thumbPath, preview, photo, elsewhere].map((each) => existsSync(each))).toEqual([
    false,
    false,
    false,
    true,
    true,
  ]);
});

it('leaves a file that is listed again its thumbnail', async () => {
  const strip = makeScrubStrip(hash);
  upsertPersistedFile(listed(filePath));
  await deleteDerivedFiles([{ filePath, hash, thumbPath: null }]);
  expect(existsSync(strip)).toBe(true);
});

function makeScrubStrip(name: string): string {
  const folder = path.join(getThumbnailDir(), `${name}_scrub`);
  mkdirSync(folder);
  writeFileSync(path.join(folder, '00.jpg'), '');
  return folder;
}
