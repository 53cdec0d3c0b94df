import assert from 'node:assert';
import { existsSync, mkdirSync, renameSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { isWindows, withSlashes } from '../../common/testing/platforms.ts';
import {
  addPersistedFolder,
  clearFileInfoDeletions,
  deletePersistedFiles,
  getAllEditParamPaths,
  getAllRatings,
  getFilePathsOfRoot,
  getFolderLabels,
  getPersistedFolders,
  saveFolderLabels,
  updateFolderVolumeUUID,
} from '../store/index.ts';
import { foldersAsVolumes, setVolumeSystem } from '../volumes/index.ts';
import { hasHadForeignVolume, rememberForeignVolume } from './foreignVolume.ts';
import {
  acceptLibraryDisk,
  addRoot,
  ensureManagedFolderForPath,
  purgeMissingFiles,
  removeRoot,
  rootsForLoad,
  watchForForeignVolume,
} from './index.ts';
import { acceptCard, holdIdentified, isFirstCard, rememberFirstCard } from './rootProof.ts';
import {
  allRecords,
  at,
  listAndMark,
  makeCard,
  openPage,
  sentEvents,
  volumesFolder,
  withVolumes,
} from './testing/exampleVolumes.ts';

withVolumes();

async function isRootVolumeMounted(rootFolder: string): Promise<boolean> {
  const folder = getPersistedFolders().find(({ folderPath }) => folderPath === rootFolder);
  const held = folder && (await holdIdentified(folder));
  await held?.root.release();
  return held?.isOwn ?? false;
}

const photos = ['a.nef', 'b.nef', 'c.nef'];
const volume = (name: string) => path.join(volumesFolder(), name);
let root: string;
let page: ReturnType<typeof openPage>;

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  page = openPage('main');
  root = makeCard('Card', 'AAAA-1', photos);
  await addRoot(root);
  for (const name of photos) listAndMark(path.join(root, name), root);
  saveFolderLabels({ [root]: 'First card' });
});

afterEach(() => {
  vi.restoreAllMocks();
});

describe('a card that comes and goes', () => {
  it('keeps every record through eject, swap and return under another name', async () => {
    const before = allRecords();
    const states = async () =>
      (await rootsForLoad(page)).map(({ folderPath, isOnline }) => [
        withSlashes(path.relative(volumesFolder(), folderPath)),
        isOnline,
      ]);

    renameSync(volume('Card'), at('drawer'));
    expect(await states()).toEqual([['Card/DCIM', false]]);
    expect(await isRootVolumeMounted(root)).toBe(false);

    makeCard('Card', 'BBBB-2', []);
    expect(await states()).toEqual([['Card/DCIM', true]]);
    expect(await isRootVolumeMounted(root)).toBe(false);
    expect(await purgeMissingFiles()).toEqual([]);
    expect(allRecords()).toBe(before);

    rmSync(volume('Card'), { recursive: true });
    renameSync(at('drawer'), volume('Card 1'));
    openPage('preview');
    expect(await states()).toEqual([['Card 1/DCIM', true]]);
    expect(allRecords()).toBe(before.replaceAll('/Volumes/Card/', '/Volumes/Card 1/'));
    expect(getFolderLabels()).toEqual({ [path.join(volume('Card 1'), 'DCIM')]: 'First card' });
    expect(sentEvents.filter((event) => event.startsWith('preview'))).toEqual([
      'preview folder-path-updated {"oldPath":"Volumes/Card/DCIM","newPath":"Volumes/Card 1/DCIM"}',
    ]);
    expect(await isRootVolumeMounted(path.join(volume('Card 1'), 'DCIM'))).toBe(true);
  });

  it('is offline, and keeps no other from its place, when another root has its path', async () => {
    const second = makeCard('Second', 'CCCC-3', []);
    await addRoot(second);
    await addRoot(makeCard('Card 1', 'DDDD-4', []));

    rmSync(volume('Card 1'), { recursive: true });
    renameSync(volume('Card'), volume('Card 1'));
    renameSync(volume('Second'), volume('Third'));
    expect((await rootsForLoad(page)).map(({ isOnline }) => isOnline)).toEqual([false, true, true]);
    expect(getPersistedFolders()[1]?.folderPath).toBe(path.join(volume('Third'), 'DCIM'));
    expect(console.warn).toHaveBeenCalledOnce();
  });

  it('has its marks where it is mounted in the place of another, which gets its own back', async () => {
    const second = makeCard('Card 1', 'BBBB-2', ['d.nef']);
    await addRoot(second);
    listAndMark(path.join(second, 'd.nef'), second);
    const before = getAllRatings();

    renameSync(volume('Card'), at('drawer'));
    renameSync(volume('Card 1'), volume('Card'));
    await rootsForLoad(page);
    await ensureManagedFolderForPath(root, root);
    expect(getAllRatings()).toHaveProperty([path.join(root, 'd.nef')]);
    expect(getAllRatings()).not.toHaveProperty([path.join(root, 'a.nef')]);

    renameSync(volume('Card'), volume('Card 1'));
    renameSync(at('drawer'), volume('Card'));
    for (const each of [root, second]) await ensureManagedFolderForPath(each, each);
    expect(getAllRatings()).toEqual(before);
  });

  it('is found on Windows when it takes the letter of another disk', async () => {
    addPersistedFolder('F:\\Photos');
    updateFolderVolumeUUID('F:\\Photos', 'its own');
    vi.useFakeTimers({ toFake: ['performance'] });
    onTestFinished(() => void vi.useRealTimers());
    const mount = (device: bigint, identity: string, folder: string) =>
      setVolumeSystem({
        ...foldersAsVolumes(volumesFolder()),
        platform: 'win32',
        run: async () => JSON.stringify({ DriveLetter: 'E', UniqueId: identity }),
        access: async (place) => {
          if (!['E:\\', folder].includes(place)) throw Object.assign(new Error(place), { code: 'ENOENT' });
        },
        deviceOf: () => device,
      });
    mount(1n, 'another', 'E:\\Films');
    await rootsForLoad(page);
    vi.advanceTimersByTime(600_000);
    expect((await rootsForLoad(page)).map(({ folderPath }) => folderPath)).toContain('F:\\Photos');
    mount(2n, 'its own', 'E:\\Photos');
    expect(await rootsForLoad(page)).toContainEqual({ folderPath: 'E:\\Photos', isOnline: true });
  });

  it('does not keep a window waiting for the tools of the system', async () => {
    renameSync(volume('Card'), volume('Card 1'));
    setVolumeSystem({ ...foldersAsVolumes(volumesFolder()), run: () => new Promise(() => {}) });
    expect(await rootsForLoad(page)).toEqual([{ folderPath: root, isOnline: false }]);
  });
});

/** A network share has no drive letter. */
const isOnDrive = isWindows && !tmpdir().startsWith('\\\\');

describe('the proof of a root', () => {
  it('holds for a share, which has no identity, unless only its empty mount folder is there', async () => {
    const share = path.join(volumesFolder(), 'nas');
    mkdirSync(share);
    await addRoot(share);
    expect(await isRootVolumeMounted(share)).toBe(true);

    rmSync(share, { recursive: true });
    mkdirSync(share);
    utimesSync(share, 0, 0);
    expect(await isRootVolumeMounted(share)).toBe(false);
  });

  it.runIf(isOnDrive)('needs the tools of Windows once, until another disk is at the path', async () => {
    const identity = '\\\\?\\Volume{11111111}\\';
    updateFolderVolumeUUID(root, identity);
    const run = vi.fn(async () =>
      JSON.stringify({ DriveLetter: root[0]?.toUpperCase(), UniqueId: identity }),
    );
    const startsIn = async (card: bigint) => {
      setVolumeSystem({ ...foldersAsVolumes(volumesFolder()), platform: 'win32', run, deviceOf: () => card });
      run.mockClear();
      await watchForForeignVolume(root)(false);
      return run.mock.calls.length;
    };
    expect([await startsIn(1n), await startsIn(1n), await startsIn(2n)]).toEqual([2, 0, 2]);
  });

  it('fails on Windows when the slot of the card reader holds another card', () => {
    const [folder] = getPersistedFolders();
    assert(folder);
    const insert = (card: bigint) =>
      setVolumeSystem({ ...foldersAsVolumes(volumesFolder()), platform: 'win32', deviceOf: () => card });
    const isFirst = [1n, 2n, 1n].map((card) => {
      insert(card);
      rememberFirstCard(folder);
      return isFirstCard(folder);
    });
    expect(isFirst).toEqual([true, false, true]);

    insert(2n);
    acceptCard(folder);
    expect(isFirstCard(folder)).toBe(true);
  });
});

describe('the disk of the library', () => {
  /** The system's own disk, where the library lies, is identified by this. */
  const startFrom = (identity: string) =>
    setVolumeSystem({ ...foldersAsVolumes(volumesFolder()), run: async () => `Volume UUID: ${identity}` });
  const pictures = at.bind(null, 'Pictures');

  beforeEach(async () => {
    startFrom('AAAA-1');
    mkdirSync(pictures());
    writeFileSync(pictures('a.nef'), 'picture');
    await addRoot(pictures());
  });

  it('may become another, with the folders that are there', async () => {
    startFrom('BBBB-2');
    expect(await isRootVolumeMounted(pictures())).toBe(false);
    const root = getPersistedFolders().find(({ folderPath }) => folderPath === pictures());
    assert(root);
    await watchForForeignVolume(pictures())(true);
    expect(hasHadForeignVolume(root)).toBe(false);
    rememberForeignVolume(root);
    await acceptLibraryDisk();
    expect(await isRootVolumeMounted(pictures())).toBe(true);
    listAndMark(pictures('gone.nef'), pictures());
    expect(await purgeMissingFiles()).toEqual([pictures('gone.nef')]);
  });

  it('does not stand in for the old one where only a folder of that name has come along', async () => {
    rmSync(pictures('kivoma.dat'));
    const neverMarked = at('Scans');
    mkdirSync(neverMarked);
    addPersistedFolder(neverMarked);
    updateFolderVolumeUUID(neverMarked, 'AAAA-1');
    startFrom('BBBB-2');
    await acceptLibraryDisk();
    expect(await isRootVolumeMounted(pictures())).toBe(false);
    expect(await isRootVolumeMounted(neverMarked)).toBe(false);
  });
});

it('removes a root with all records of its files, also of those that are gone, and nothing of another', async () => {
  const other = makeCard('Other', 'BBBB-2', photos);
  const before = allRecords();
  await addRoot(other);
  for (const name of photos) listAndMark(path.join(other, name), other);
  deletePersistedFiles([path.join(other, 'a.nef')]);
  clearFileInfoDeletions([path.join(other, 'a.nef')]);
  const marker = path.join(other, 'kivoma.dat');
  expect(existsSync(marker)).toBe(true);

  await removeRoot(other);
  expect(JSON.parse(allRecords())).toEqual(JSON.parse(before));
  await vi.waitFor(() => expect(existsSync(marker)).toBe(false));
  expect(existsSync(path.join(root, 'kivoma.dat'))).toBe(true);
});

it('leaves the photos of a root to the one around it, with all that is stored for them', async () => {
  await addRoot(volume('Card'));
  const [marks, edits] = [getAllRatings(), getAllEditParamPaths()];
  expect(await removeRoot(root)).toEqual([]);
  expect(getPersistedFolders().map(({ folderPath }) => folderPath)).toEqual([volume('Card')]);
  expect(getFilePathsOfRoot(volume('Card'))).toEqual(photos.map((name) => path.join(root, name)));
  expect([getAllRatings(), getAllEditParamPaths()]).toEqual([marks, edits]);
});

it('leaves the markers of another library that shares the disk', async () => {
  const shared = makeCard('Shared', 'BBBB-2', photos);
  const marker = path.join(shared, 'kivoma.dat');
  writeFileSync(marker, JSON.stringify({ version: 1, folderId: 'of another library', createdAt: '2024' }));
  mkdirSync(path.join(shared, 'own'));
  await addRoot(shared);
  await ensureManagedFolderForPath(path.join(shared, 'own'), shared);
  await removeRoot(shared);
  await vi.waitFor(() => expect(existsSync(path.join(shared, 'own/kivoma.dat'))).toBe(false));
  expect(existsSync(marker)).toBe(true);
});
