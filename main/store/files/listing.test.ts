import { beforeEach, expect, it } from 'vitest';
import { library } from '../connection.ts';
import { addCustomTagsToFiles, setCustomTagSettings } from '../marks/index.ts';
import { openLibrary } from '../open.ts';
import { listed, positioned, seen } from '../testing/exampleRecords.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { setCachedEntry } from './cacheWrites.ts';
import {
  countFilesNeedingThumbSync,
  getFilesNeedingThumbSync,
  getPendingFileInfoDeletions,
  getUnsyncedFiles,
  markFilesSynced,
  markFilesThumbSynced,
} from './cloudSync.ts';
import { getFileIndexBatch, getFileIndexEntry } from './fileIndex.ts';
import { deletePersistedFiles } from './forgottenFiles.ts';
import { getAllGpxAssignmentPaths, setGpxAssignments } from './gpxAssignments.ts';
import {
  getFilePathByFileName,
  getPersistedFiles,
  getPersistedFilesWithMetadata,
  upsertPersistedFile,
  upsertPersistedFiles,
} from './listing.ts';
import { getTimeOverride, setTimeOverrides } from './timeOverrides.ts';

withTemporaryUserData();
beforeEach(openLibrary);

it('lists a changed file anew for the cloud, but not its thumbnail', () => {
  upsertPersistedFiles([listed('/photos/a.nef')]);
  markFilesSynced(['/photos/a.nef']);
  markFilesThumbSynced(['/photos/a.nef']);
  upsertPersistedFile(listed('/photos/a.nef', { fileSize: 2 }));
  expect(getPersistedFiles()).toMatchObject([{ fileSize: 2, synced: 0, thumbSynced: 1 }]);
});

it('hands the cloud no more than it asks for, and thumbnails only where there are some', () => {
  const paths = ['/a', '/b', '/c'];
  upsertPersistedFiles(paths.map((each) => listed(each)));
  expect(getUnsyncedFiles(2.9)).toHaveLength(2);
  setCachedEntry(seen('/a', { thumbPath: '/t.jpg' }));
  setCachedEntry(seen('/b'));
  markFilesSynced(paths);
  expect(getFilesNeedingThumbSync(9)).toMatchObject([{ filePath: '/a', thumbPath: '/t.jpg' }]);
  expect(countFilesNeedingThumbSync()).toBe(1);
});

it('finds a file by exactly its name, whatever the case', () => {
  upsertPersistedFiles(['/axb.nef', '/x/%.nef', '/d/A_b.nef'].map((each) => listed(each)));
  expect(['a_B.nef', '%.nef', '_.nef', 'b.nef'].map(getFilePathByFileName)).toEqual([
    '/d/A_b.nef',
    '/x/%.nef',
    null,
    null,
  ]);
});

it('reads the listing with what else is known of the files', () => {
  upsertPersistedFiles([listed('/a'), listed('/b')]);
  setCachedEntry(seen('/b', { metadata: '{"codec":"NEF"}' }));
  expect(getPersistedFilesWithMetadata()).toMatchObject([
    { filePath: '/a', metadata: null, thumbPath: null, scrubReady: null },
    { filePath: '/b', metadata: '{"codec":"NEF"}', thumbPath: null, scrubReady: 0 },
  ]);
});

it('forgets a vanished file with its tags, position and corrected time, or nothing at all', () => {
  const filePath = '/photos/a.nef';
  setCustomTagSettings({ tags: [{ id: 'sea', code: 'SEA' }] });
  const known = () => [
    getPersistedFiles().length,
    getTimeOverride(filePath) && getFileIndexEntry(filePath)?.overriddenCreationTime,
    library().prepare('SELECT tagId FROM custom_tag_assignments').all().length,
    getAllGpxAssignmentPaths().length,
    getPendingFileInfoDeletions(),
  ];
  upsertPersistedFile(listed(filePath));
  addCustomTagsToFiles([filePath], ['sea']);
  setGpxAssignments([positioned(filePath)]);
  setTimeOverrides([{ filePath, overriddenCreationTime: '2024-05-03 09:15:02', source: 'manual' }]);

  library().exec("CREATE TRIGGER t BEFORE DELETE ON files BEGIN SELECT raise(ABORT, 'no'); END");
  expect(() => deletePersistedFiles([filePath])).toThrow('no');
  expect(known()).toEqual([1, '2024-05-03 09:15:02', 1, 1, []]);

  library().exec('DROP TRIGGER t');
  deletePersistedFiles([filePath]);
  expect(known()).toEqual([0, null, 0, 0, [filePath]]);
  expect(getFileIndexEntry(filePath)?.overriddenCreationTime).toBeNull();
});

it('takes a list of the whole library', () => {
  const paths = Array.from({ length: 100_000 }, (_, number) => `/photos/${number} "é"\\.nef`);
  const last = paths.slice(-1);
  upsertPersistedFiles(last.map((each) => listed(each)));
  setCachedEntry(seen(last.join()));
  markFilesSynced(paths);
  expect(getPersistedFiles()).toMatchObject([{ synced: 1 }]);
  expect(getFileIndexBatch(paths)).toHaveLength(1);
});
