import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { glob } from 'node:fs/promises';
import path from 'node:path';
import { expect, it, vi } from 'vitest';
import { getAllCustomTagAssignments, getPersistedFiles } from '../store/index.ts';
import { addRoot, ensureManagedFolderForPath, forgetMissingFiles } from './index.ts';
import { at, listAndMark, withVolumes } from './testing/exampleVolumes.ts';

vi.mock('node:fs/promises', { spy: true });
withVolumes();

it('searches all roots twice when a folder has gone with its files, and not again at each file that is gone later', async () => {
  const root = at('photos');
  const [may, deleted, later] = [
    path.join(root, 'May'),
    path.join(root, 'May/a.nef'),
    path.join(root, 'b.nef'),
  ];
  mkdirSync(may, { recursive: true });
  await addRoot(root);
  await ensureManagedFolderForPath(may, root);
  for (const file of [deleted, later]) {
    writeFileSync(file, '');
    listAndMark(file, root);
  }

  rmSync(may, { recursive: true });
  await forgetMissingFiles(root, [deleted]);
  expect(glob).toHaveBeenCalledTimes(2);
  rmSync(later);
  await forgetMissingFiles(root, [later]);
  expect(glob).toHaveBeenCalledTimes(2);
  expect(getPersistedFiles()).toEqual([]);
});

it('searches all roots at once for folders that have gone from several of them', async () => {
  const roots = ['one', 'two', 'three'].map((name) => at(name));
  const deleted = roots.map((root) => path.join(root, 'May', 'a.nef'));
  for (const [index, root] of roots.entries()) {
    mkdirSync(path.join(root, 'May'), { recursive: true });
    await addRoot(root);
    await ensureManagedFolderForPath(path.join(root, 'May'), root);
    listAndMark(deleted[index] ?? '', root);
  }
  for (const root of roots) rmSync(path.join(root, 'May'), { recursive: true });
  vi.mocked(glob).mockClear();
  for (const [index, root] of roots.entries()) await forgetMissingFiles(root, [deleted[index] ?? '']);
  expect(glob).toHaveBeenCalledTimes(2 * roots.length);
  expect(getPersistedFiles()).toEqual([]);
});

it('keeps the tags of photos whose folder is renamed once more while a scan follows it', async () => {
  const root = at('photos');
  const photoIn = (folder: string) => path.join(root, folder, 'a.nef');
  mkdirSync(path.join(root, 'May'), { recursive: true });
  await addRoot(root);
  await ensureManagedFolderForPath(path.join(root, 'May'), root);
  writeFileSync(photoIn('May'), '');
  listAndMark(photoIn('May'), root);
  for (const [from, to] of [
    ['May', 'June'],
    ['June', 'July'],
  ] as const) {
    renameSync(path.join(root, from), path.join(root, to));
    await forgetMissingFiles(root, [photoIn(from)]);
  }
  expect(getAllCustomTagAssignments()).toEqual({ [photoIn('July')]: ['t'] });
});
