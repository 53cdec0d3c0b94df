import { cpSync, existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { canTellSpelling } from '../../common/testing/platforms.ts';
import {
  getAllRatings,
  getFolderLabels,
  getPersistedFolders,
  saveFolderLabels,
  updateFolderLastScannedAt,
} from '../store/index.ts';
import { addRoot, ensureManagedFolderForPath, removeRoot, rootsForLoad } from './index.ts';
import { allRecords, at, listAndMark, openPage, sentEvents, withVolumes } from './testing/exampleVolumes.ts';

withVolumes();

const rootPaths = () => getPersistedFolders().map(({ folderPath }) => folderPath);

/** A root with a marked photo in it, and one in a folder of its own. */
async function makeRoot(root: string): Promise<void> {
  mkdirSync(path.join(root, 'May'), { recursive: true });
  await addRoot(root);
  for (const photo of ['a.nef', 'May/b.nef']) {
    const filePath = path.join(root, photo);
    writeFileSync(filePath, 'picture');
    await ensureManagedFolderForPath(path.dirname(filePath), root);
    listAndMark(filePath, root);
  }
}

it.each<[when: string, add: (renamed: string) => Promise<unknown>]>([
  ['before it is scanned', addRoot],
  [
    'while it is scanned',
    (renamed) => Promise.all([addRoot(renamed), ensureManagedFolderForPath(renamed, renamed)]),
  ],
  [
    'while a folder in it is scanned',
    (renamed) =>
      Promise.all([addRoot(renamed), ensureManagedFolderForPath(path.join(renamed, 'May'), renamed)]),
  ],
])('knows a renamed root again that is added %s, with its label and position', async (_when, add) => {
  await makeRoot(at('Photos'));
  await addRoot(at('Volumes'));
  saveFolderLabels({ [at('Photos')]: 'Best of all' });
  openPage('main');
  const before = allRecords();

  renameSync(at('Photos'), at('Pictures'));
  await add(at('Pictures'));

  expect(allRecords()).toBe(before.replaceAll('/Photos', '/Pictures'));
  expect(sentEvents.at(-1)).toBe('main folder-path-updated {"oldPath":"Photos","newPath":"Pictures"}');
});

it.runIf(canTellSpelling)('names a root as the disk does, with all records of its files', async () => {
  mkdirSync(at('Photos'));
  await makeRoot(at('photos'));
  const before = allRecords();
  await rootsForLoad(openPage('main'));
  expect(allRecords()).toBe(before.replaceAll('/photos', '/Photos'));
});

it('takes the roots inside a renamed one along', async () => {
  await makeRoot(at('Photos'));
  await makeRoot(at('Photos/Clients'));
  saveFolderLabels({ [at('Photos/Clients')]: 'Paid work' });
  openPage('main');
  const before = allRecords();

  renameSync(at('Photos'), at('Pictures'));
  await addRoot(at('Pictures'));

  expect(allRecords()).toBe(before.replaceAll('/Photos', '/Pictures'));
  expect(sentEvents).toContain(
    'main folder-path-updated {"oldPath":"Photos/Clients","newPath":"Pictures/Clients"}',
  );
});

it.each<[when: string, root: string, found: string, move: (root: string) => Promise<unknown>]>([
  [
    'it lies in another root now',
    'Photos',
    'Archive/Photos',
    (root) => {
      renameSync(root, at('Archive/Photos'));
      return ensureManagedFolderForPath(at('Archive/Photos'), at('Archive'));
    },
  ],
  [
    'it was put in the place of another',
    'Photos',
    'Archive',
    (root) => {
      renameSync(at('Archive'), at('Elsewhere'));
      renameSync(root, at('Archive'));
      return ensureManagedFolderForPath(at('Archive'), at('Archive'));
    },
  ],
  [
    'another folder has got its name',
    'Photos',
    'Pictures',
    (root) => {
      renameSync(root, at('Pictures'));
      mkdirSync(root);
      return addRoot(at('Pictures'));
    },
  ],
  [
    'its card is in a drawer, and a copy is added',
    'Volumes/Card/DCIM',
    'Copy',
    (root) => {
      cpSync(root, at('Copy'), { recursive: true });
      renameSync(path.dirname(root), at('drawer'));
      return addRoot(at('Copy'));
    },
  ],
])(
  'leaves a root registered when %s, and lets it go without the photos',
  async (_when, name, found, move) => {
    const root = at(name);
    for (const folder of [root, at('Archive')]) {
      await makeRoot(folder);
      updateFolderLastScannedAt(folder);
    }
    const labels = { [root]: 'Best of all', [at('Archive')]: 'Old' };
    saveFolderLabels(labels);
    openPage('main');

    await move(root);
    expect(rootPaths()).toEqual(expect.arrayContaining([root, at('Archive')]));
    expect(getFolderLabels()).toEqual(labels);
    expect(sentEvents).toContain(
      `main folder-path-updated {"oldPath":"${name}","newPath":"${found}","rootsStay":true}`,
    );

    await removeRoot(root);
    await nextTurn();
    expect(getAllRatings()).toMatchObject({ [at(found, 'a.nef')]: 4, [at(found, 'May/b.nef')]: 4 });
    expect(existsSync(at(found, 'kivoma.dat'))).toBe(true);
  },
);

it('removes nothing of a folder that is no root', async () => {
  await makeRoot(at('Photos'));
  const before = allRecords();
  await removeRoot(at('Photos/May'));
  expect(allRecords()).toBe(before);
});
