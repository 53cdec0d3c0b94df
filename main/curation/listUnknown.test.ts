import { copyFileSync, existsSync, mkdirSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it, vi } from 'vitest';
import { MANY_STARTS_MS } from '../../common/testing/platforms.ts';
import { addRoot } from '../folders/index.ts';
import { at, makeCard, withVolumes } from '../folders/testing/exampleVolumes.ts';
import { scanFoldersDeltaFromMain } from '../scan/index.ts';
import { batchSetRating, closeLibrary, getAllTrashEntries, getRating, openLibrary } from '../store/index.ts';
import { moveToTrash, restoreFromTrash } from './index.ts';
import { listUnknown } from './listUnknown.ts';
import { getTrashInfo } from './sidecars.ts';
import { exifOf, jpegOf } from './testing/cameraFiles.ts';

withVolumes();

const library = () => at('user-data', 'cache', 'cache.db');

const jpegBeside = (photo: string) => photo.replace('.NEF', '.JPG');

/** Photos with marks go to the trash with the JPEGs that they hide, and the library is put back to what it was before, or is gone. */
async function trashWithOldLibrary(isGone = false) {
  const root = makeCard('Photos', 'AAAA-1', []);
  const photos = ['May', 'June'].map((folder) => path.join(root, folder, 'A.NEF'));
  for (const photo of photos) {
    mkdirSync(path.dirname(photo));
    writeFileSync(photo, Buffer.concat([exifOf({}), Buffer.from(photo)]));
    writeFileSync(jpegBeside(photo), jpegOf({ makerNote: 'Nikon' }));
  }
  await addRoot(root);
  await scanFoldersDeltaFromMain([root]);
  photos.forEach((photo, index) => void batchSetRating([photo], 3 + index));
  closeLibrary();
  copyFileSync(library(), at('yesterday.db'));
  openLibrary();
  await moveToTrash(photos);
  closeLibrary();
  for (const ending of ['', '-wal', '-shm']) rmSync(library() + ending, { force: true });
  if (!isGone) copyFileSync(at('yesterday.db'), library());
  openLibrary();
  return { root, photos };
}

const shown = () => getTrashInfo().entries;
const ids = () => shown().map(({ id }) => id);

it.each(['there', 'away at first'])(
  'lists photos in the trash again after a return to an older library, with the disk %s',
  { timeout: MANY_STARTS_MS },
  async (disk) => {
    const { root, photos } = await trashWithOldLibrary();
    const card = path.dirname(root);
    if (disk !== 'there') renameSync(card, at('drawer'));
    await listUnknown();
    expect(getAllTrashEntries()).toHaveLength(4);
    if (disk !== 'there') {
      renameSync(at('drawer'), card);
      await scanFoldersDeltaFromMain([root]);
      await listUnknown();
    }
    expect(
      shown()
        .map(({ originalPath }) => originalPath)
        .sort(),
    ).toEqual(photos.toSorted());
    expect(await restoreFromTrash(ids())).toMatchObject({ restoredCount: 2 });
    expect(photos.map(getRating)).toEqual([3, 4]);
    expect(photos.map(jpegBeside).every(existsSync)).toBe(true);
  },
);

it('lists photos of which nothing is known any more, and leaves them in the trash', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await trashWithOldLibrary(true);
  const names = ['A.JPG', 'A.NEF', 'A_1.JPG', 'A_1.NEF'];
  await listUnknown();
  await listUnknown();
  expect(
    shown()
      .map(({ fileName }) => fileName)
      .sort(),
  ).toEqual(names);
  const unit = path.dirname(getAllTrashEntries()[0]?.trashPath ?? '');
  expect(await restoreFromTrash(ids())).toEqual({ success: false, restoredCount: 0, failedEntries: ids() });
  expect([existsSync(unit), readdirSync(unit).sort()]).toEqual([true, names]);
});
