import { beforeEach, expect, it } from 'vitest';
import { library } from '../connection.ts';
import { openLibrary } from '../open.ts';
import { seen } from '../testing/exampleRecords.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { setCachedEntry } from './cacheWrites.ts';
import { getPhotoReview, upsertPhotoReview } from './photoReviews.ts';
import { listAllTimeOverrides, setTimeOverrides } from './timeOverrides.ts';
import {
  getAllTrashEntries,
  getTrashEntriesByIds,
  getTrashTotalSize,
  getTrashUnits,
  insertTrashEntry,
} from './trashEntries.ts';

withTemporaryUserData();
beforeEach(openLibrary);

it('corrects the times of all files or of none', () => {
  library().exec(`CREATE TRIGGER t BEFORE INSERT ON file_index WHEN NEW.filePath = '/b'
    BEGIN SELECT raise(ABORT, 'no'); END`);
  const correct = (filePaths: string[]) =>
    setTimeOverrides(
      filePaths.map((filePath) => ({ filePath, overriddenCreationTime: 'x', source: 'manual' })),
    );
  expect(() => correct(['/a', '/b'])).toThrow('no');
  expect(listAllTimeOverrides()).toEqual([]);
});

it.each([
  [1000, 'original', true],
  [1001, 'original', false],
  [1001, 'edited', true],
] as const)('%i ms after its critique, a changed file has one of the %s: %s', (later, variant, isKept) => {
  const review = {
    filePath: '/a.nef',
    variant,
    imageHash: 'h',
    reviewJson: '{}',
    reviewMarkdown: 'm',
    displaySummary: 's',
    thumbnailPath: 't',
    critiqueCardPath: 'c',
    createdAt: 5000,
  };
  upsertPhotoReview(review);
  setCachedEntry(seen('/a.nef', { mtime: 5000 + later }));
  expect(getPhotoReview('/a.nef', variant)).toEqual(isKept ? review : null);
});

it('sums up the trash by what was moved together', () => {
  expect([getTrashUnits(), getTrashTotalSize()]).toEqual([[], 0]);
  const entry = {
    originalPath: '/a',
    originalFolderPath: '/',
    trashPath: '/t',
    fileName: 'a',
    fileSize: 10,
    mediaType: 'still',
    codecType: 'NEF',
    folderId: null,
    foreignVolume: null,
  } as const;
  insertTrashEntry({ ...entry, trashUnitId: 'old', deletedAt: 1 });
  insertTrashEntry({ ...entry, trashUnitId: 'new', deletedAt: 3 });
  insertTrashEntry({ ...entry, trashUnitId: 'old', deletedAt: 2 });
  expect(getTrashUnits()).toEqual([
    { trashUnitId: 'new', deletedAt: 3, fileCount: 1, totalSize: 10 },
    { trashUnitId: 'old', deletedAt: 1, fileCount: 2, totalSize: 20 },
  ]);
  expect(getTrashTotalSize()).toBe(30);
  expect(getTrashEntriesByIds(getAllTrashEntries().map(({ id }) => id))).toHaveLength(3);
});
