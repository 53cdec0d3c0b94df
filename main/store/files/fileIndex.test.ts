/*
 * Checks how successive writes to the index combine in one row, and what a reader then gets. The
 * table of cases starts from a full row, applies one further write and compares the whole row, so
 * a column that changes unexpectedly fails as well. The later tests cover replaced files,
 * corrected capture times and names that are supplied on reading. Each test needs an open library,
 * and all writes go through the real database.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { FileIndexEntry } from '../../../common/library/fileIndex.ts';
import { openLibrary } from '../open.ts';
import { seen } from '../testing/exampleRecords.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { setCachedEntry } from './cacheWrites.ts';
import { getFileIndexBatch, getFileIndexEntry } from './fileIndex.ts';
import { indexThumbnail, upsertFileIndexHints, writeFileIndex } from './fileIndexWrites.ts';
import { clearTimeOverrides, setTimeOverrides } from './timeOverrides.ts';

withTemporaryUserData();
beforeEach(openLibrary);

const filePath = '/photos/a.nef';
/**
 * Passes no thumbnail path, so a case that uses this also shows that thumbPath and thumbReady
 * survive a metadata write.
 */
const metadata = (record: object) => writeFileIndex(filePath, JSON.stringify(record), null);

describe('a file that is known', () => {
  // Holds values that are easily lost: an empty text, a false and an object. The index keeps them
  // as '', 0 and JSON text, and the number 100 as '100'.
  const known = {
    cameraModel: 'Z 8',
    lensModel: '24-120',
    iso: 100,
    fps: '',
    burstGroupId: 7,
    fileNumber: 8,
    shutterCount: 9,
    afPoint: { x: 1 },
    orientation: 6,
    preRotated: false,
  };
  beforeEach(() => writeFileIndex(filePath, JSON.stringify(known), '/old.jpg'));

  // A metadata write clears these three even when the new record doesn't mention them, whereas a
  // missing cameraModel or orientation keeps its old value.
  const withoutBurst = { burstGroupId: null, fileNumber: null, shutterCount: null };
  // Each case lists only the columns that may differ afterwards. Damaged metadata still count as a
  // look at the file, because the text isn't empty: the lens is cleared, but iso stays '100'. With
  // null metadata nothing is cleared.
  const cases: [write: string, run: () => void, changes: Partial<FileIndexEntry>][] = [
    ['metadata without a lens', () => metadata({ ...known, lensModel: null }), { lensModel: null }],
    [
      'metadata with little in it',
      () => metadata({ lensModel: '50', iso: '200' }),
      { ...withoutBurst, afPoint: null, lensModel: '50', iso: '200' },
    ],
    [
      'damaged metadata',
      () => writeFileIndex(filePath, '{"iso":', null),
      { ...withoutBurst, afPoint: null, lensModel: null },
    ],
    ['neither metadata nor thumbnail', () => writeFileIndex(filePath, null, null), {}],
    [
      'a thumbnail',
      () => indexThumbnail({ filePath, thumbPath: '/new.jpg', preRotated: true, orientation: null }),
      { thumbPath: '/new.jpg', preRotated: 1 },
    ],
    ['hints', () => upsertFileIndexHints({ filePath, orientation: 1 }), { orientation: 1 }],
  ];
  it.each(cases)('keeps all but what it should when it gets %s', (_, run, changes) => {
    const before = getFileIndexEntry(filePath);
    // Guards the starting point; without it, a value that was never stored would pass as one that
    // was kept.
    expect(before).toMatchObject({ iso: '100', fps: '', afPoint: '{"x":1}', preRotated: 0, thumbReady: 1 });
    run();
    expect(getFileIndexEntry(filePath)).toEqual({ ...before, ...changes });
  });
});

it('forgets the values of a file that another has replaced', () => {
  const camera = JSON.stringify({ codec: 'JPEG', iso: '100', aperture: 'f/2.8', creationTime: '2020-01-01' });
  setCachedEntry(seen(filePath, { metadata: camera }));
  // With the modification time unchanged, iso and aperture are kept although the new record lacks
  // them. The next write has another time, so the same record must now leave them null.
  setCachedEntry(seen(filePath, { metadata: '{"codec":"JPEG"}' }));
  expect(getFileIndexEntry(filePath)).toMatchObject({ iso: '100', aperture: 'f/2.8' });
  setCachedEntry(seen(filePath, { metadata: '{"codec":"JPEG"}', mtime: 1000 }));
  const forgotten = { iso: null, aperture: null, creationTime: null };
  expect(getFileIndexEntry(filePath)).toMatchObject({ codec: 'JPEG', ...forgotten });
});

it('shows a corrected capture time, also of a file not read yet, beside the recorded one', () => {
  const overriddenCreationTime = '2024-05-03 09:15:02';
  // No metadata have been written for this path yet, so the correction alone has to produce an
  // index row, with metadataReady at 0.
  setTimeOverrides([{ filePath, overriddenCreationTime, source: 'manual' }]);
  expect(getFileIndexEntry(filePath)).toMatchObject({ overriddenCreationTime, metadataReady: 0 });
  metadata({ creationTime: '2020-01-01 00:00:00' });
  expect(getFileIndexEntry(filePath)).toMatchObject({ overriddenCreationTime, metadataReady: 1 });
  // Removing the correction must set the column to null explicitly, since the merge of a normal
  // write takes null as "keep the old value".
  clearTimeOverrides([filePath]);
  expect(getFileIndexEntry(filePath)).toMatchObject({
    creationTime: '2020-01-01 00:00:00',
    overriddenCreationTime: null,
  });
});

it('names the film simulation that old records have no name for', () => {
  // The same profile text is stored for two cameras, and only the one whose model fits gets the
  // name. The odd case of 'x100V' shows that the model is matched regardless of case.
  metadata({ profile: 'Unknown (0x0120)', cameraModel: 'x100V' });
  writeFileIndex('/b.nef', '{"profile":"Unknown (0x0120)","cameraModel":"Z 8"}', null);
  const profiles = getFileIndexBatch([filePath, '/b.nef']).map(({ profile }) => profile);
  // Sorted because the batch query promises no order.
  expect(profiles.sort()).toEqual(['Astia (Soft)', 'Unknown (0x0120)']);
});
