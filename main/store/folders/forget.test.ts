import { readdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, it } from 'vitest';
import { library } from '../connection.ts';
import { getThumbnailDir } from '../files/derivedFiles.ts';
import {
  getPendingFileInfoDeletions,
  getPersistedFiles,
  setCachedEntry,
  upsertPersistedFiles,
} from '../files/index.ts';
import { batchSetColorLabel, batchSetRating, getAllColorLabels, getUnsyncedRatings } from '../marks/index.ts';
import { openLibrary } from '../open.ts';
import { getSetting, setSetting } from '../settings.ts';
import { listed, seen } from '../testing/exampleRecords.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import {
  addPersistedFolder,
  clearPersistedState,
  getFolderLabels,
  getManagedFoldersByPrefix,
  getPersistedFolders,
  purgeOrphanedFiles,
  removePersistedFolder,
  saveFolderLabels,
  saveFolderOrder,
  upsertManagedFolder,
} from './index.ts';

withTemporaryUserData();
beforeEach(openLibrary);

/** A root with one marked file in a marked folder. */
function addRoot(root: string): string {
  const filePath = `${root}/d/a.nef`;
  addPersistedFolder(root);
  upsertManagedFolder(`id of ${root}`, `${root}/d`);
  upsertPersistedFiles([listed(filePath, { folderPath: root })]);
  setCachedEntry(seen(filePath));
  batchSetRating([filePath], 3);
  batchSetColorLabel([filePath], 2);
  return filePath;
}

const rootPaths = () => getPersistedFolders().map(({ folderPath }) => folderPath);

it('keeps roots in the order that the user gave them', () => {
  for (const root of ['/a', '/b', '/c']) addPersistedFolder(root);
  saveFolderOrder(['/c', '/a', '/b']);
  addPersistedFolder('/c');
  addPersistedFolder('/d');
  expect(rootPaths()).toEqual(['/c', '/a', '/b', '/d']);
});

it('removes a root, and nothing of one whose name a pattern would confuse with it', () => {
  const removed = addRoot('/a/b_c');
  const kept = addRoot('/a/bxc');
  setSetting('fileLuts', JSON.stringify({ [removed]: 'lut', [kept]: 'lut' }));
  setSetting('fileLutTimestamps', JSON.stringify({ [removed]: 1 }));
  saveFolderLabels({ '/a/b_c': 'Removed', '/a/bxc': 'Kept' });

  expect(removePersistedFolder('/a/b_c')).toMatchObject({
    files: [{ filePath: removed }],
    managedFolders: [{ folderPath: '/a/b_c/d' }],
  });
  expect(rootPaths()).toEqual(['/a/bxc']);
  expect(getManagedFoldersByPrefix('/a')).toMatchObject([{ folderPath: '/a/bxc/d' }]);
  expect(getAllColorLabels()).toEqual({ [kept]: 2 });
  expect(getFolderLabels()).toEqual({ '/a/bxc': 'Kept' });
  expect(getSetting('fileLuts')).toBe(JSON.stringify({ [kept]: 'lut' }));
  expect(getSetting('fileLutTimestamps')).toBe('');
});

it('leaves the markers of a root inside the removed one', () => {
  addRoot('/a/b');
  addRoot('/a');
  expect(removePersistedFolder('/a').managedFolders).toMatchObject([{ folderPath: '/a/d' }]);
  expect(getManagedFoldersByPrefix('/a')).toMatchObject([{ folderPath: '/a/b/d' }]);
});

it('purges only what is proven to be gone, and leaves word for the cloud', () => {
  const gone = addRoot('/gone');
  const doubtful = addRoot('/doubtful');
  expect(purgeOrphanedFiles([gone], () => true)).toMatchObject([{ filePath: gone }]);
  expect(purgeOrphanedFiles([doubtful], () => false)).toBeNull();
  expect(getPersistedFiles()).toMatchObject([{ filePath: doubtful }]);
  expect(getPendingFileInfoDeletions()).toEqual([gone]);
  expect(getUnsyncedRatings()).toMatchObject([
    { filePath: gone, rating: 0 },
    { filePath: doubtful, rating: 3 },
  ]);
});

it('forgets all folders and files, with their thumbnails, when the library is cleared', async () => {
  addRoot('/a');
  writeFileSync(path.join(getThumbnailDir(), 'a.jpg'), '');
  await clearPersistedState();
  const count = (table: string) => library().prepare(`SELECT count(*) FROM ${table}`).pluck().get();
  expect(['folders', 'managed_folders', 'files', 'cache', 'file_index', 'ratings'].map(count)).toEqual([
    0, 0, 0, 0, 0, 0,
  ]);
  expect(count('color_labels')).toBe(1);
  expect(readdirSync(getThumbnailDir())).toEqual([]);
});
