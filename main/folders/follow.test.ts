import {
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import path from 'node:path';
import Database from 'better-sqlite3';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { addPage, removePage } from '../../bridge/main/index.ts';
import { withSlashes } from '../../common/testing/platforms.ts';
import {
  deletePersistedFiles,
  editedPreviewCachePath,
  getAllRatings,
  getDbPath,
  getFileLuts,
  getPersistedFiles,
  saveFileLuts,
} from '../store/index.ts';
import { addRoot, ensureManagedFolderForPath, relinkManagedFolder } from './index.ts';
import { ensureFolderId } from './marker.ts';
import {
  allRecords,
  at,
  listAndMark,
  openPage,
  sentEvents,
  stack,
  withVolumes,
} from './testing/exampleVolumes.ts';

withVolumes();

let root: string;
beforeEach(async () => {
  root = at('photos');
  mkdirSync(path.join(root, 'May'), { recursive: true });
  await addRoot(root);
  await ensureManagedFolderForPath(path.join(root, 'May'), root);
  for (const name of ['a.nef', 'b.nef']) {
    writeFileSync(path.join(root, 'May', name), 'picture');
    listAndMark(path.join(root, 'May', name), root);
  }
  stack(path.join(root, 'May', 'a.nef'), path.join(root, 'May', 'b.nef'));
});

it('moves all that is stored for a folder in one step, so that a run which is cut off leaves nothing behind', async () => {
  deletePersistedFiles([path.join(root, 'May', 'a.nef')]);
  // Another connection sees only what would be left if the run were cut off at that moment.
  const library = new Database(getDbPath(), { readonly: true });
  const rated = library
    .prepare<[], string>("SELECT filePath FROM ratings WHERE filePath LIKE '%.nef'")
    .pluck();
  const foldersSeen: number[] = [];
  const send = () => void foldersSeen.push(new Set(rated.all().map(path.dirname)).size);
  addPage({ id: 1, kind: 'main', isDestroyed: () => false, send });
  onTestFinished(() => {
    removePage(1);
    library.close();
  });

  renameSync(path.join(root, 'May'), path.join(root, 'Coast'));
  await ensureManagedFolderForPath(path.join(root, 'Coast'), root);
  expect(new Set(foldersSeen)).toEqual(new Set([1]));
});

it('finds every record again when a folder was renamed on disk', async () => {
  const preview = editedPreviewCachePath(path.join(root, 'May', 'a.nef'), 'a'.repeat(64));
  writeFileSync(preview, 'edited');
  openPage('main');
  openPage('preview');
  const before = allRecords();

  renameSync(path.join(root, 'May'), path.join(root, 'Coast'));
  await ensureManagedFolderForPath(path.join(root, 'Coast'), root);

  expect(allRecords()).toBe(before.replaceAll('/photos/May', '/photos/Coast'));
  const move = '{"oldPath":"photos/May","newPath":"photos/Coast"}';
  expect(sentEvents).toEqual([`main folder-path-updated ${move}`, `preview folder-path-updated ${move}`]);
  const movedPreview = editedPreviewCachePath(path.join(root, 'Coast', 'a.nef'), 'a'.repeat(64));
  await vi.waitFor(() => expect(readFileSync(movedPreview, 'utf8')).toBe('edited'));
  expect(existsSync(preview)).toBe(false);
});

it('gives a folder one id when it is registered and scanned at the same time', async () => {
  mkdirSync(at('new'));
  const [one, other] = await Promise.all([ensureFolderId(at('new')), ensureFolderId(at('new'))]);
  expect(one).toEqual(other);
});

it('leaves the records with the first folder when another is a copy, and the first is renamed later', async () => {
  cpSync(path.join(root, 'May'), path.join(root, 'Copy'), { recursive: true });
  await ensureManagedFolderForPath(path.join(root, 'Copy'), root);
  renameSync(path.join(root, 'May'), path.join(root, 'Coast'));
  for (const name of ['Copy', 'Coast']) await ensureManagedFolderForPath(path.join(root, name), root);
  expect(getAllRatings()).toMatchObject({ [path.join(root, 'Coast', 'a.nef')]: 4 });
  expect(getAllRatings()).not.toHaveProperty([path.join(root, 'Copy', 'a.nef')]);
});

it('follows a folder to another disk when a part of it was found there before the rest', async () => {
  const archived = path.join(root, 'Archive');
  mkdirSync(archived);
  for (const name of ['kivoma.dat', 'a.nef'])
    copyFileSync(path.join(root, 'May', name), path.join(archived, name));
  await ensureManagedFolderForPath(archived, root);
  renameSync(path.join(root, 'May', 'b.nef'), path.join(archived, 'b.nef'));
  rmSync(path.join(root, 'May'), { recursive: true });
  await ensureManagedFolderForPath(archived, root);
  expect(getAllRatings()).toMatchObject({ [path.join(archived, 'b.nef')]: 4 });
});

it('follows a folder of which only the case of letters changed', async () => {
  renameSync(path.join(root, 'May'), path.join(root, 'MAY'));
  // As on a disk where the case of letters doesn't count.
  if (!existsSync(path.join(root, 'May'))) symlinkSync(path.join(root, 'MAY'), path.join(root, 'May'));
  await ensureManagedFolderForPath(path.join(root, 'MAY'), root);
  expect(getPersistedFiles().map(({ filePath }) => withSlashes(path.relative(root, filePath)))).toEqual([
    'MAY/a.nef',
    'MAY/b.nef',
  ]);
  expect(getAllRatings()[path.join(root, 'MAY', 'a.nef')]).toBe(4);
});

it('tells the windows that a photo has not got the LUT of the missing one whose name it takes', () => {
  const [missing, moved] = ['a.nef', 'b.nef'].map((name) => path.join(root, 'May', name)) as [string, string];
  saveFileLuts({ [missing]: 'lut' });
  deletePersistedFiles([missing]);
  openPage('main');
  relinkManagedFolder(moved, missing, root);
  expect(sentEvents.at(-1)).toMatch(/file-luts:updated .*missing.*a.nef":"lut"/);
  expect(getFileLuts()).not.toHaveProperty([missing]);
});

it.each([
  '{"version":"1","folderId":"x","createdAt":"x"}',
  '{"version":1,"folderId":"","createdAt":"x"}',
  '{',
])('replaces a marker that says %s', async (damaged) => {
  const marker = path.join(root, 'kivoma.dat');
  const { folderId } = JSON.parse(readFileSync(marker, 'utf8'));
  writeFileSync(marker, damaged);
  await ensureManagedFolderForPath(root, root);
  const written = readFileSync(marker, 'utf8');
  expect(JSON.parse(written).folderId).toMatch(
    /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[0-9a-f]{4}-[0-9a-f]{12}$/,
  );
  expect(JSON.parse(written).folderId).not.toBe(folderId);
  expect(written).toMatch(/^\{\n {2}"version": 1,\n {2}"folderId": .*,\n {2}"createdAt": ".*Z"\n\}$/);
});
