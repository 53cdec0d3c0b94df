import { readFileSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { beforeEach, expect, it } from 'vitest';
import { library } from './connection.ts';
import { upsertPersistedFiles } from './files/index.ts';
import { addPersistedFolder, getPersistedFolders } from './folders/index.ts';
import { getRecordsCopyPath, inspectLibrary } from './inspection.ts';
import { batchSetRating, getAllRatings, getEditParams, setEditParams } from './marks/index.ts';
import { closeCache, getDbPath, initCache } from './open.ts';
import { listed } from './testing/exampleRecords.ts';
import { withTemporaryUserData } from './testing/temporaryLibrary.ts';
import { walCheckpoint } from './upkeep.ts';

withTemporaryUserData();

const photos = Array.from({ length: 500 }, (_, number) => `/photos/${number}.nef`);

beforeEach(() => {
  initCache();
  addPersistedFolder('/photos');
  upsertPersistedFiles(photos.map((photo) => listed(photo)));
  batchSetRating(photos, 3);
  for (const photo of photos) setEditParams(photo, JSON.stringify({ note: 'x'.repeat(1000) }), null);
});

it('finds damage that no start would meet, and keeps the copy from before it', async () => {
  expect(await inspectLibrary()).toBeNull();
  const { rootpage } = library()
    .prepare<[], { rootpage: number }>("SELECT rootpage FROM sqlite_schema WHERE name = 'edit_params'")
    .get() ?? { rootpage: 0 };
  closeCache();
  writeFileSync(getDbPath(), readFileSync(getDbPath()).fill(0x55, rootpage * 4096 - 4096, rootpage * 4096));
  initCache();
  expect(await inspectLibrary()).toMatchObject({ reason: 'damaged', path: getDbPath() });

  closeCache();
  renameSync(getRecordsCopyPath(), getDbPath());
  initCache();
  expect(getPersistedFolders()).toMatchObject([{ folderPath: '/photos' }]);
  expect(Object.keys(getAllRatings())).toHaveLength(photos.length);
  expect(getEditParams('/photos/7.nef')).toMatchObject({ paramsJson: expect.stringContaining('note') });
});

it('makes the file smaller once most photos have left the library', async () => {
  library().exec('DELETE FROM edit_params');
  walCheckpoint();
  await expect.poll(() => statSync(getDbPath()).size, { timeout: 10_000 }).toBeGreaterThan(500_000);
  const before = statSync(getDbPath()).size;
  expect(await inspectLibrary()).toBeNull();
  closeCache();
  expect(statSync(getDbPath()).size).toBeLessThan(before / 2);
});
