/*
 * Checks how LUT assignments travel between the local library and the map in iCloud Drive, and how
 * scrub strips are copied there. Each test runs on a temporary user data folder that also plays
 * the Mac's home folder, so the real file functions work on real files. The two tables set a local
 * assignment and a map entry against each other and vary their times, since the time decides which
 * side wins.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, it } from 'vitest';
import { setMacSystem } from '../helperBridge/index.ts';
import {
  getFileLuts,
  getThumbnailDir,
  openLibrary,
  setCachedEntry,
  setSetting,
  storeFileLuts,
  upsertPersistedFile,
} from '../store/index.ts';
import { listed, seen } from '../store/testing/exampleRecords.ts';
import { withTemporaryUserData } from '../store/testing/temporaryLibrary.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { getICloudLutDir, getICloudScrubDir } from './driveFolders.ts';
import { mergeFileLutsFromICloud, syncFileLutsToICloud } from './lutMap.ts';
import { copyScrubToICloud } from './scrubCopies.ts';

/**
 * The map knows the clip by a key without the leading slash. A row of the merge table shows that
 * the bare file name finds it too.
 */
const CLIP = '/photos/a.mov';
const KEY = 'photos/a.mov';
const home = (name: string) => path.join(userDataFolder(), name);
const mapPath = () => path.join(getICloudLutDir() ?? '', 'fileLuts.json');

function write(filePath: string, content = ''): void {
  mkdirSync(path.dirname(filePath), { recursive: true });
  writeFileSync(filePath, content);
}

/**
 * Without a LUT but with a time, no assignment is stored while its time is, which stands for one
 * that was taken back.
 */
function assign(lut: string | null, time?: number): void {
  storeFileLuts(lut ? { [CLIP]: home(lut) } : {}, time ? { [CLIP]: time } : {});
}

withTemporaryUserData();
beforeEach(() => {
  openLibrary();
  setMacSystem({ version: '15.6', homeFolder: userDataFolder() });
  upsertPersistedFile(listed(CLIP));
  setCachedEntry(seen(CLIP));
  // a.cube lies in both LUT folders, so a merge has to pick one, and the first listed is expected.
  // secret.cube lies just outside, as the target of the row with two dots.
  for (const name of ['A/LUTs/a.cube', 'B/LUTs/a.cube', 'B/LUTs/b.cube', 'A/secret.cube']) write(home(name));
  setSetting('lutFolders', JSON.stringify([home('A/LUTs'), home('B/LUTs')]));
});

// The entry has time 100. A local assignment of the same age is written, one of 99 is not. LUTs2
// shares its beginning with LUTs, so comparing bare path prefixes would wrongly let it in.
it.each([
  ['as old as the entry', 'A/LUTs/a.cube', 100, { lut: 'LUTs/a.cube', t: 100 }],
  ['older', 'A/LUTs/a.cube', 99, { lut: 'LUTs/b.cube', t: 100 }],
  ['outside the folders', 'A/LUTs2/x.cube', 200, { lut: 'LUTs/b.cube', t: 100 }],
  ['taken back later', null, 200, { lut: '', t: 200 }],
  ['taken back earlier', null, 99, { lut: 'LUTs/b.cube', t: 100 }],
])('writes an assignment that is %s', async (_, lut, time, entry) => {
  write(mapPath(), JSON.stringify({ [KEY]: { lut: 'LUTs/b.cube', t: 100 }, other: 'LUTs/o.cube', bad: 7 }));
  assign(lut, time);
  await syncFileLutsToICloud(getFileLuts());
  expect(JSON.parse(readFileSync(mapPath(), 'utf8'))).toEqual({
    [KEY]: entry,
    other: { lut: 'LUTs/o.cube', t: 0 },
  });
});

// Merging needs a strictly later time: 101 replaces the local LUT of time 100, an equal 100
// doesn't. An empty name at 101 removes the assignment.
it.each([
  [KEY, 'LUTs/a.cube', 101, 'A/LUTs/a.cube'],
  ['a.mov', 'LUTs/b.cube', 101, 'B/LUTs/b.cube'],
  [KEY, 'LUTs/a.cube', 100, 'own.cube'],
  [KEY, 'LUTs/missing.cube', 101, 'own.cube'],
  [KEY, 'LUTs/../secret.cube', 101, 'own.cube'],
  [KEY, '', 99, 'own.cube'],
  [KEY, '', 101, null],
])('merges %s as "%s" of the time %i into %s', async (key, lut, t, expected) => {
  write(mapPath(), JSON.stringify({ [key]: { lut, t } }));
  assign('own.cube', 100);
  expect(await mergeFileLutsFromICloud()).toBe(expected !== 'own.cube');
  expect(getFileLuts()).toEqual(expected ? { [CLIP]: home(expected) } : {});
});

it('copies a scrub strip only while that is switched on, and once', async () => {
  const folder = getICloudScrubDir() ?? '';
  write(path.join(getThumbnailDir(), 'x_scrub/00.jpg'));
  await copyScrubToICloud('x_scrub', CLIP);
  expect(existsSync(folder)).toBe(false);

  setSetting('icloudScrubSync', 'true');
  await copyScrubToICloud('x_scrub', CLIP);
  // The strip is already there, so the index must go on naming the first clip alone.
  await copyScrubToICloud('x_scrub', '/other.mov');
  expect(readdirSync(path.join(folder, 'x_scrub'))).toEqual(['00.jpg']);
  expect(readFileSync(path.join(folder, 'index.json'), 'utf8')).toBe(`{"${CLIP}":"x_scrub"}`);
});
