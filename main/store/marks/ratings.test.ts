import { beforeEach, expect, it } from 'vitest';
import { openLibrary } from '../open.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import {
  batchSetRating,
  getAllRatings,
  getRating,
  getUnsyncedRatings,
  isRated,
  markRatingSynced,
  upsertRatingSynced,
} from './ratings.ts';

withTemporaryUserData();
beforeEach(openLibrary);

it('remembers a rating that was taken back until the cloud has heard of it', () => {
  upsertRatingSynced('/a', 3, 1000);
  upsertRatingSynced('/b', 4, 1000);
  expect(getUnsyncedRatings()).toEqual([]);

  batchSetRating(['/a', '/c'], 0);
  expect(getAllRatings()).toEqual({ '/b': 4 });
  expect(getRating('/a')).toBe(0);
  expect(getUnsyncedRatings()).toMatchObject([
    { filePath: '/a', rating: 0 },
    { filePath: '/c', rating: 0 },
  ]);

  markRatingSynced('/a');
  upsertRatingSynced('/c', 0, 1000);
  expect(getUnsyncedRatings()).toEqual([]);
  // Else the stars in the files would be taken over again.
  expect(['/a', '/c'].map(isRated)).toEqual([true, true]);
});

it('still has to send a rating that was given while another was on its way', () => {
  batchSetRating(['/a'], 5);
  batchSetRating(['/b'], 0);
  markRatingSynced('/a', 3);
  markRatingSynced('/b', 3);
  expect(getUnsyncedRatings()).toHaveLength(2);

  markRatingSynced('/a', 5);
  markRatingSynced('/b', 0);
  expect(getUnsyncedRatings()).toEqual([]);
  expect(getAllRatings()).toEqual({ '/a': 5 });
});
