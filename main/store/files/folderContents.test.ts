/*
 * Checks which listed paths count as inside a folder, and that reading in batches loses none. The
 * paths are compared as text by the database, so the examples sit close to the limits of that
 * comparison.
 */
import { normalize, sep } from 'node:path';
import { beforeEach, expect, it } from 'vitest';
import { isWindows, withSlashes } from '../../../common/testing/platforms.ts';
import { openLibrary } from '../open.ts';
import { listed } from '../testing/exampleRecords.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { getFilesDirectlyInside, readFilesInside } from './folderContents.ts';
import { upsertPersistedFiles } from './listing.ts';

withTemporaryUserData();
beforeEach(openLibrary);

it('distinguishes the files of a folder from those below it and beside it', () => {
  // The emoji lies beyond U+FFFF and tests the upper bound of the range. A backslash is an
  // ordinary character in names outside Windows.
  const direct = ['/a/b/1.nef', '/a/b/📷.nef', ...(isWindows ? [] : ['/a/b/1\\2.nef'])];
  const below = ['/a/b/c/1.nef', '/a/b/📷/1.nef'];
  // Space and '.' sort just before '/', and '0' just after it, so these neighbours would slip in
  // if the bounds lacked the separator.
  const beside = ['/a/1.nef', '/a/b', '/a/b 2/1.nef', '/a/b.nef', '/a/b0/1.nef', '/A/b/1.nef'];
  upsertPersistedFiles([...direct, ...below, ...beside].map((filePath) => listed(normalize(filePath))));
  const pathsOf = (files: { filePath: string }[]) =>
    files.map(({ filePath }) => withSlashes(filePath)).sort();
  expect(pathsOf(getFilesDirectlyInside(normalize('/a/b')))).toEqual(direct.toSorted());
  expect(pathsOf([...readFilesInside(normalize('/a/b'), '/a')].flat())).toEqual([...direct, ...below].sort());
});

it('reads the files of a large folder in batches, and leaves none out', () => {
  // Twice the batch size of 2000: the second batch is full too, so the reader must go on to an
  // empty third one before it stops.
  const files = Array.from({ length: 4000 }, (_, number) => listed(normalize(`/a/${number}.nef`)));
  upsertPersistedFiles(files);
  const batches = [...readFilesInside(sep, '/photos')];
  expect(batches.length).toBeGreaterThan(1);
  expect(new Set(batches.flat().map(({ filePath }) => filePath)).size).toBe(files.length);
});
