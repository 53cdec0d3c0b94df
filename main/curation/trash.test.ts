/*
 * Moves real files to the trash, back again or out of existence, and compares what the disk, the
 * library and the events to the windows tell afterwards. `node:fs/promises` is wrapped: some of
 * its operations first ask `failure`, which a test sets to answer an error code, or to change the
 * disk at just that moment. Setup and checks mostly use the synchronous functions of `node:fs`,
 * which pass this by. Flushes are recorded, too, so that a test can ask what a power cut would
 * have left. Runs that were cut off are imitated by writing the note of what was under way, and
 * calling what the next start calls.
 */
import assert from 'node:assert';
import {
  cpSync,
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import path from 'node:path';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import { isWindows, withSlashes } from '../../common/testing/platforms.ts';
import { saveBeforeMoves } from '../files/index.ts';
import {
  addRoot,
  removeRoot,
  rootsForLoad,
  startVolumeWatcher,
  stopVolumeWatcher,
} from '../folders/index.ts';
import {
  allRecords,
  at,
  listAndMark,
  makeCard,
  openPage,
  sentEvents,
  stack,
  volumesFolder,
  withVolumes,
} from '../folders/testing/exampleVolumes.ts';
import { applyOrganize, previewOrganize } from '../organize/index.ts';
import { configure } from '../organize/testing/exampleFolders.ts';
import { scanFoldersDeltaFromMain } from '../scan/index.ts';
import {
  closeLibrary,
  getAllMediaStacks,
  getAllTrashEntries,
  getCachedEntryReadOnly,
  getEditParams,
  getOrganizeDb,
  getPendingFileInfoDeletions,
  getPersistedFiles,
  getPersistedFolders,
  getRating,
  getSetting,
  insertTrashEntry,
  isUnderFormerRoot,
  moveFolder,
  openLibrary,
  setEditParams,
  setSetting,
} from '../store/index.ts';
import { setUserDataFolder } from '../userDataFolder.ts';
import { finishDeletion } from './directDelete.ts';
import { partialPathOf } from './duplicate.ts';
import { followMovedTrash } from './followMovedTrash.ts';
import { directDelete, moveToTrash, permanentDelete, purgeTrashUnits, restoreFromTrash } from './index.ts';
import { forgetMissing } from './permanentDelete.ts';
import { settleInterrupted, writeJournal } from './settle.ts';

/** Answers the code of the error that an operation on a file ends with, if it is to fail. */
let failure: (operation: string, filePath: string) => string | false | Promise<void>;

/** The names that each folder would have, were its disk pulled now: those that were there when it was last flushed. */
const flushedNames = new Map<string, string[]>();
/** The trash as the library would know it, were the power cut now. */
let flushedEntries: TrashEntry[] = [];

// Vitest lifts this call above the imports, so the code under test gets the wrapped functions as
// well. They look up `failure` at the time of each call, which lets a test exchange it halfway.
vi.mock(import('node:fs/promises'), async (original) => {
  const real = await original();
  const open: typeof real.open = async (filePath, ...given) => {
    const handle = await real.open(filePath, ...given);
    const sync = handle.sync.bind(handle);
    // The real flush comes first, so one that fails records nothing. What is recorded is the state
    // right after it: the names in a folder, or the trash entries when the write-ahead log of the
    // database was flushed.
    handle.sync = async () => {
      await sync();
      if (statSync(filePath).isDirectory()) flushedNames.set(String(filePath), readdirSync(String(filePath)));
      else if (String(filePath).endsWith('-wal')) flushedEntries = getAllTrashEntries();
    };
    return handle;
  };
  // Only the first path is handed to `failure`. For `link` and `copyFile` that is the source, so
  // tests recognize these by where a file comes from, not by where it goes.
  const orFail = <Operation extends 'copyFile' | 'link' | 'lstat' | 'mkdir' | 'rm' | 'unlink'>(
    name: Operation,
  ) =>
    (async (...given: [string, string]) => {
      // The answer may be a promise, which has to be awaited: a pending one would count as an
      // error code. One that resolves to nothing lets the real operation go on, after whatever the
      // test did to the disk meanwhile.
      const code = await failure(name, given[0]);
      if (code) throw Object.assign(new Error(code), { code });
      return Reflect.apply(real[name], real, given);
    }) as (typeof real)[Operation];
  return {
    ...real,
    open,
    copyFile: orFail('copyFile'),
    link: orFail('link'),
    lstat: orFail('lstat'),
    mkdir: orFail('mkdir'),
    rm: orFail('rm'),
    unlink: orFail('unlink'),
  };
});

/**
 * Imitates two disks on one: a link from the photo itself is refused, as between disks. A link
 * from a `.partial` file is let through, since a finished copy lies on the same disk as its final
 * name.
 */
const isFromOtherDisk = (operation: string, from: string) =>
  operation === 'link' && !from.endsWith('.partial');

/**
 * The folder of the card that is in the library. The card itself is the parent of this folder, so
 * tests pull a card by renaming `path.dirname(root)`, and put it back by renaming it again.
 */
let root: string;
let photos: [string, string, string];

withVolumes();
beforeEach(async () => {
  // This comes first because `addRoot` may already reach the wrapped operations, and the answer of
  // the test before must not apply to it.
  failure = () => false;
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  root = makeCard('NIKON Z 8', 'AAAA-1', []);
  await addRoot(root);
  // The three photos share one name, so that they clash in the trash and have to be numbered
  // there. They are also of one size and time, which means that only their paths tell them apart.
  photos = [shoot('100/A.NEF'), shoot('101/A.NEF'), shoot('102/A.NEF')];
  stack(...photos);
  openPage('main');
});

/** A photo in the version that `listAndMark` lists. */
function shoot(name: string): string {
  const filePath = path.join(root, name);
  mkdirSync(path.dirname(filePath), { recursive: true });
  writeFileSync(filePath, 'x');
  // `utimesSync` takes seconds, so 0.001 gives an `mtimeMs` of 1. Size and time on the disk have
  // to agree with what the library lists, or the photo would be taken for another one that has
  // come to its path.
  utimesSync(filePath, 0.001, 0.001);
  listAndMark(filePath, root);
  return filePath;
}

/** What users did with their photos, and what was read from them. */
const work = () => {
  // The lists of files and folders are left out, since a round trip may write them anew without
  // loss to the user. The note of what is under way is dropped as well: moves write it, even if
  // only as an empty list.
  const records: [table: string, rows: { key?: string }[]][] = JSON.parse(allRecords());
  return records
    .filter(([table]) => !['files', 'managed_folders'].includes(table))
    .map(([table, rows]) => [table, rows.filter(({ key }) => key !== 'trashUnderWay')]);
};
const ids = () => getAllTrashEntries().map(({ id }) => id);
const listed = () => getPersistedFiles().map(({ filePath }) => filePath);
const inTrash = () =>
  existsSync(at('user-data/trash')) ? readdirSync(at('user-data/trash'), { recursive: true }) : [];
/**
 * Photos lie in subfolders of the trash, so names without a separator are those of the subfolders,
 * and are dropped. The result is sorted because the order in which a folder is read is not fixed.
 */
const filesInTrash = () =>
  inTrash()
    .filter((name) => String(name).includes(path.sep))
    .map((name) => path.basename(String(name)))
    .sort();

describe('photos in the trash', () => {
  // The second case refuses links from the photo only, the third refuses every link, also the one
  // that would give a finished copy its name. So the last case passes only if a photo can arrive
  // without links at all.
  it.each<[where: string, typeof failure]>([
    ['on the same disk', () => false],
    ['from another disk', (...given) => isFromOtherDisk(...given) && 'EXDEV'],
    ['from a memory card, which knows no links', (operation) => operation === 'link' && 'EPERM'],
  ])('come back as they were, %s', async (_where, failing) => {
    failure = failing;
    // This setting is keyed by path inside a JSON text. It has to follow the photo to the trash
    // and back like the records in tables, which the comparison with `before` shows at the end.
    setSetting('fileLuts', JSON.stringify({ [photos[0]]: '/luts/warm.cube' }));
    const before = work();

    expect(await moveToTrash(photos)).toEqual({
      success: true,
      movedCount: 3,
      failedPaths: [],
      autoPurgedCount: 0,
    });
    expect(filesInTrash()).toEqual(['A.NEF', 'A_1.NEF', 'A_2.NEF']);
    expect(photos.filter((photo) => existsSync(photo))).toEqual([]);
    expect(listed()).toEqual([]);
    expect(getAllTrashEntries()).toMatchObject(
      photos.map((originalPath) => ({ originalPath, fileName: 'A.NEF', codecType: 'NEF', fileSize: 1 })),
    );

    // Folders that were emptied are often deleted.
    rmSync(path.join(root, '100'), { recursive: true });
    // Cleared so that the events checked below can only come from the return, not from the move to
    // the trash.
    sentEvents.length = 0;
    expect(await restoreFromTrash(ids())).toEqual({ success: true, restoredCount: 3, failedEntries: [] });
    // The time must survive copying too, not just linking. It is part of the version by which the
    // library knows a photo, so a copy with a new time would look like a changed photo.
    expect(photos.map((photo) => statSync(photo).mtimeMs)).toEqual([1, 1, 1]);
    expect(listed().sort()).toEqual(photos);
    expect(inTrash()).toEqual([]);
    expect(work()).toEqual(before);
    expect(sentEvents.map((each) => each.split(' ')[1])).toEqual(
      expect.arrayContaining([
        'files-found-batch',
        'rating:updated',
        'custom-tags:updated',
        'file-luts:updated',
      ]),
    );
  });

  it.skipIf(isWindows)('are deleted from one disk only when the other could be pulled', async () => {
    const [photo] = photos;
    const lost: string[] = [];
    failure = (operation, from) => {
      // At the moment of deletion, this collects the names in all flushed folders but the one that
      // loses the photo. If `A.NEF` is in none of them, pulling a disk now could lose the photo,
      // and its path is noted in `lost`.
      const copies = Array.from(flushedNames, ([folder, names]) => folder !== path.dirname(from) && names);
      if (operation === 'unlink' && !copies.flat().includes('A.NEF')) lost.push(from);
      return isFromOtherDisk(operation, from) && 'EXDEV';
    };
    await moveToTrash([photo]);
    // Otherwise the flushes of the way there could vouch for the copy on the way back.
    flushedNames.clear();
    await restoreFromTrash(ids());
    expect([lost, existsSync(photo)]).toEqual([[], true]);
  });

  it.skipIf(isWindows)(
    'are surely deleted from their disk before their move counts as finished',
    async () => {
      const [photo] = photos;
      flushedNames.clear();
      await moveToTrash([photo]);
      // The map holds the names as of the last flush of the folder. Had that flush come before the
      // deletion, `A.NEF` would still be among them.
      expect(flushedNames.get(path.dirname(photo))).toEqual(expect.not.arrayContaining(['A.NEF']));
    },
  );

  it.each([
    ['in the trash', (entry: TrashEntry) => entry.trashPath],
    ['in its folder', (entry: TrashEntry) => entry.originalPath],
  ])(
    'are found by the next start when a power cut took the name of the only copy, %s',
    async (_where, placeOf) => {
      const [photo] = photos;
      await moveToTrash([photo]);
      const [entry] = getAllTrashEntries();
      assert(entry);
      // Leaves the only copy under its temporary name, in the trash or in the folder, while the
      // note says that the photo is under way. Removing temporary files without a look at the
      // final names would then delete the last copy.
      renameSync(entry.trashPath, partialPathOf(placeOf(entry)));
      writeJournal([entry]);
      await settleInterrupted();
      expect([existsSync(placeOf(entry)), getRating(placeOf(entry))]).toEqual([true, 4]);
    },
  );

  it('are not listed any more when a run that was cut off had deleted them', async () => {
    await moveToTrash(photos);
    // Three fates are set up here: the first file is gone and nothing notes it, the second is gone
    // but noted as under way, the third is still there. Only the first entry may be dropped,
    // because the second photo may yet turn up in its folder.
    const [deleted, underWay, left] = getAllTrashEntries();
    assert(deleted && underWay);
    for (const { trashPath } of [deleted, underWay]) rmSync(trashPath);
    writeJournal([underWay]);
    await forgetMissing();
    expect(getAllTrashEntries()).toEqual([underWay, left]);
    // The whole trash may be on a disk that is away.
    renameSync(at('user-data/trash'), at('trash'));
    await forgetMissing();
    expect(getAllTrashEntries()).toHaveLength(2);

    // A power cut can bring back the entries, but not the folder that was removed with them.
    writeJournal([]);
    // An empty trash folder differs from one that is away: here the files are known to be gone,
    // and nothing is noted as under way, so the remaining entries go.
    mkdirSync(at('user-data/trash'));
    await forgetMissing();
    expect(getAllTrashEntries()).toEqual([]);
  });

  it('leave the window the card of a photo that has come to the path of one meanwhile', async () => {
    const [photo] = photos;
    failure = async (operation, filePath) => {
      // Waits for the first look at some other file once the photo has left its folder. That is
      // after its deletion, but before the windows are told of it.
      if (operation !== 'lstat' || photo === filePath || existsSync(photo)) return;
      // Set back first, so that the scan below, which may look at files through the same
      // functions, does not set this off again.
      failure = () => false;
      writeFileSync(photo, 'next');
      await scanFoldersDeltaFromMain([root]);
    };
    await moveToTrash([photo, photos[1]]);
    // The new photo stays listed, and no event of removal may name its path, or the window would
    // drop a card that is right. The dot in the pattern stands for either kind of slash.
    expect([listed().includes(photo), sentEvents.some((each) => /files-removed.*100.A/.test(each))]).toEqual([
      true,
      false,
    ]);
  });

  it('are moved although the list of those on their way is damaged', async () => {
    // The text breaks off within a string, so it can't be parsed. Photos must still be movable, or
    // one damaged setting would block the trash for good.
    setSetting('trashUnderWay', '[{"originalPath":"/card/A.N');
    expect(await moveToTrash(photos)).toMatchObject({ movedCount: 3 });
  });

  it('are of the same kind as in the library', async () => {
    await moveToTrash([shoot('100/B.JPG'), shoot('100/C.NEV')]);
    expect(
      getAllTrashEntries()
        .map(({ codecType }) => codecType)
        .sort(),
    ).toEqual(['JPEG', 'NRAW']);
  });

  it("leave nothing to the next photo of their name, and don't replace it", async () => {
    const [photo] = photos;
    await moveToTrash([photo]);
    writeFileSync(photo, 'another');
    const [id = 0] = ids();
    // The same refusal is expected twice: before the scan, when only the disk knows of the new
    // photo, and after it, when the library lists it too. Both have to be respected.
    const refusal = { success: false, restoredCount: 0, failedEntries: [id], reasons: { [id]: 'taken' } };
    expect(await restoreFromTrash([id])).toEqual(refusal);
    await scanFoldersDeltaFromMain([root]);
    expect(listed()).toContain(photo);
    // The marks have gone along to the trash under the path there, so the newcomer begins without
    // a rating. Once the path is free again, the old photo brings its 4 stars back.
    expect(getRating(photo)).toBe(0);

    expect(await restoreFromTrash([id])).toEqual(refusal);
    expect(statSync(photo).size).toBe(7);

    rmSync(photo);
    expect(await restoreFromTrash(ids())).toMatchObject({ success: true });
    expect(getRating(photo)).toBe(4);
  });

  it('are read anew when they had changed since the last scan', async () => {
    const [changed, same] = photos;
    // The library still lists the photo with 1 byte, while the disk now has more. The move goes
    // ahead nonetheless, with the version found on the disk.
    writeFileSync(changed, 'cropped elsewhere');
    await moveToTrash([changed, same]);
    await restoreFromTrash(ids());
    // Stored metadata of the changed photo would describe its old content, so it must be gone,
    // while that of the untouched one is kept. The rating belongs to the user and stays with both.
    expect([changed, same].filter((photo) => getCachedEntryReadOnly(photo)?.metadata)).toEqual([same]);
    expect(getRating(changed)).toBe(4);
  });

  it('take along what is being edited in them, also when they are deleted for good', async () => {
    const [photo, deleted] = photos;
    // Stands in for windows that still hold unsaved edits: the callback stores them under the
    // paths it is given. It has to be done before the records move, or the edits would be left at
    // a path where the photo no longer is.
    saveBeforeMoves(async (filePaths) => {
      for (const filePath of filePaths) setEditParams(filePath, '{"tint":4}', null);
    });
    // The callback would outlive this test and write edits in the following ones.
    onTestFinished(() => saveBeforeMoves(async () => {}));
    await moveToTrash([photo]);
    await directDelete([deleted]);
    const places = [photo, deleted, getAllTrashEntries()[0]?.trashPath ?? ''];
    // Neither old path keeps the edits. Only the trashed photo has them, under its path in the
    // trash, while those of the deleted photo are gone with it.
    expect(places.map((place) => getEditParams(place)?.paramsJson)).toEqual([
      undefined,
      undefined,
      '{"tint":4}',
    ]);
  });

  it('stay out of the place of a card that is ejected, or exchanged for another', async () => {
    await moveToTrash(photos);
    const card = path.dirname(root);
    const drawer = at('drawer');
    renameSync(card, drawer);
    const reasons = Object.fromEntries(ids().map((id) => [id, 'offline']));
    expect(await restoreFromTrash(ids())).toMatchObject({ restoredCount: 0, failedEntries: ids(), reasons });
    // A restore that made missing folders all the way up would leave a plain folder where the card
    // is to be mounted.
    expect(readdirSync(volumesFolder())).toEqual([]);

    // Another card of the same name now has the same path. Its folder must stay empty: the path
    // exists, but it is not the one from which the photos came.
    makeCard('NIKON Z 8', 'BBBB-2', []);
    expect(await restoreFromTrash(ids())).toMatchObject({ restoredCount: 0 });
    expect(readdirSync(root)).toEqual([]);

    rmSync(card, { recursive: true });
    renameSync(drawer, card);
    expect(await restoreFromTrash(ids())).toMatchObject({ restoredCount: 3 });
  });

  it('make no folder in place of a card that was pulled a moment ago', async () => {
    await moveToTrash(photos);
    rmSync(path.join(root, '100'), { recursive: true });
    // Pulls the card at the first operation on the missing folder, so after the check that the
    // card was there. The answer is `false`, so the operation itself still runs, and must not make
    // the whole path anew.
    failure = (_operation, filePath) => {
      if (filePath === path.join(root, '100') && existsSync(root))
        renameSync(path.dirname(root), at('drawer'));
      return false;
    };
    expect(await restoreFromTrash(ids())).toMatchObject({ restoredCount: 0 });
    expect(readdirSync(volumesFolder())).toEqual([]);
  });

  // Whether a missing root may be made anew depends on the folder above it. If that has changed,
  // the root was deleted there. If its time lies before the deletion of the photo, nothing was
  // deleted from it, so a share is probably not mounted.
  it.each<[which: string, leave: (folder: string) => unknown, isMadeAnew: boolean]>([
    ['a root folder', () => {}, true],
    ['a folder that is just leaving the library', removeRoot, true],
    // As when a share is not mounted.
    ['a root that is gone from an unchanged folder', () => utimesSync(at('shares'), 0, 0), false],
  ])('return to %s, though it was deleted', async (_which, leave, isMadeAnew) => {
    const folder = at('shares', 'photos');
    const photo = path.join(folder, 'May', 'a.nef');
    mkdirSync(path.dirname(photo), { recursive: true });
    await addRoot(folder);
    writeFileSync(photo, 'x');
    listAndMark(photo, folder);
    await moveToTrash([photo]);
    rmSync(folder, { recursive: true });
    // Not awaited yet: `removeRoot` is still at work while the restore runs, which is the case
    // that the second row is about.
    const leaving = leave(folder);
    expect(await restoreFromTrash(ids())).toMatchObject({ success: isMadeAnew });
    await leaving;
    expect([existsSync(folder), existsSync(photo)]).toEqual([isMadeAnew, isMadeAnew]);
    await scanFoldersDeltaFromMain(getPersistedFolders().map(({ folderPath }) => folderPath));
    if (isMadeAnew) expect(getRating(photo)).toBe(4);
  });

  it.each<[what: string, newName: string, goOn: (folder: string) => unknown]>([
    ['was renamed', 'May', () => {}],
    ['was moved into another', 'filed/2024/May', () => {}],
    ['was moved into another, and made anew', 'filed/2024/May', (folder) => mkdirSync(folder)],
    [
      'was renamed, and begun anew',
      'May',
      (folder) => {
        mkdirSync(folder);
        writeFileSync(path.join(folder, 'A.NEF'), 'another');
        return scanFoldersDeltaFromMain([root]);
      },
    ],
  ])('return to their own folder, which %s', async (_what, newName, goOn) => {
    const [photo] = photos;
    const folder = path.join(root, newName);
    // A second photo stays behind, so the folder is not empty when it is renamed, and the library
    // has something in it to know.
    shoot('100/B.NEF');
    await moveToTrash([photo]);
    mkdirSync(path.dirname(folder), { recursive: true });
    renameSync(path.dirname(photo), folder);
    // In the last two cases, another folder now has the old path, in one of them with another
    // `A.NEF`. The photo must still find its own folder, not whatever has taken the old path.
    await goOn(path.dirname(photo));
    expect(await restoreFromTrash(ids())).toMatchObject({ success: true });
    const restored = path.join(folder, 'A.NEF');
    expect([existsSync(restored), getRating(restored)]).toEqual([true, 4]);
  });

  describe('keep their marks when their folder changes places with another', () => {
    let photo: string;
    let paths: { originalPath: string; trashPath: string };
    const other = (filePath: string) => filePath.replace('100', 'May');
    // Exchanges the two folders by way of a third name. Afterwards both paths exist as before, so
    // a check for existence alone notices nothing.
    const swapFolders = () => {
      const [folder, between] = [path.dirname(photo), at('between')];
      renameSync(folder, between);
      renameSync(other(folder), folder);
      renameSync(between, other(folder));
    };
    beforeEach(async () => {
      [photo] = photos;
      shoot('100/B.NEF');
      shoot('May/C.NEF');
      await scanFoldersDeltaFromMain([root]);
      await moveToTrash([photo]);
      const [entry] = getAllTrashEntries();
      assert(entry);
      paths = entry;
    });

    // The three cases differ in when the exchange comes: during a running restore right before the
    // link, before a link whose run is then killed, and after such a link. In the last two, the
    // photo lies in both places, and the note is all that the next start has.
    it.each<[when: string, restore: () => unknown]>([
      [
        'right before they return',
        () => {
          failure = (operation, from) => {
            if (operation === 'link' && from === paths.trashPath) swapFolders();
            return false;
          };
          return restoreFromTrash(ids());
        },
      ],
      [
        'right before they return, and the program is killed',
        () => {
          swapFolders();
          linkSync(paths.trashPath, photo);
          writeJournal([paths]);
          return settleInterrupted();
        },
      ],
      [
        'right after they have returned, and the program is killed',
        () => {
          linkSync(paths.trashPath, photo);
          swapFolders();
          writeJournal([paths]);
          return settleInterrupted();
        },
      ],
    ])('%s', async (_when, restore) => {
      await restore();
      await scanFoldersDeltaFromMain([root]);
      // Exactly one of the three places may still have the photo, and the marks have to be there.
      // The list with a single 4 shows both at once.
      const places = [photo, other(photo), paths.trashPath].filter((place) => existsSync(place));
      expect(places.map(getRating)).toEqual([4]);
    });
  });

  it('wait in the trash until a root that was renamed is in the library again', async () => {
    await moveToTrash(photos);
    const renamed = path.join(path.dirname(root), 'Photos');
    renameSync(root, renamed);
    const reasons = Object.fromEntries(ids().map((id) => [id, 'offline']));
    expect(await restoreFromTrash(ids())).toMatchObject({ restoredCount: 0, reasons });
    // Both run at the same time, and either may win. The answer is therefore not checked; the
    // second restore brings back what the first had to leave.
    await Promise.all([restoreFromTrash(ids()), addRoot(renamed)]);
    await restoreFromTrash(ids());
    // The old path must not be made anew beside the renamed root, or the photos would be spread
    // over two folders.
    expect(existsSync(root)).toBe(false);
    expect(photos.map((photo) => getRating(photo.replace(root, renamed)))).toEqual([4, 4, 4]);
  });

  it.each(['marked', 'unmarked'])(
    'return to the card that they came from, though it is in the place of another, and %s',
    async (card) => {
      await moveToTrash([shoot('A.NEF')]);
      const [first] = ids();
      renameSync(path.dirname(root), at('drawer'));
      const photo = path.join(makeCard('NIKON Z 8', 'BBBB-2', ['B.NEF']), 'B.NEF');
      await scanFoldersDeltaFromMain([root]);
      await moveToTrash([photo]);
      // Takes from the entries the reference to their folder. Then the library has to tell the
      // cards apart by something else.
      if (card === 'unmarked') getOrganizeDb().exec('UPDATE trash_entries SET folderId = NULL');
      // Both photos came from the same path of root, but from different cards. Only the one from
      // the card that is there now returns; the other names the reason and stays in the trash.
      expect(await restoreFromTrash(ids())).toMatchObject({
        restoredCount: 1,
        reasons: { [String(first)]: 'otherDisk' },
      });
      expect([existsSync(photo), listed().includes(photo)]).toEqual([true, true]);
    },
  );

  it.each(['B.NEF', '103/B.NEF'])('never return to the card in whose place theirs was: %s', async (name) => {
    const [card, drawer, otherDrawer] = [path.dirname(root), at('drawer'), at('other drawer')];
    renameSync(card, drawer);
    const photo = path.join(makeCard('NIKON Z 8', 'BBBB-2', []), name);
    mkdirSync(path.dirname(photo), { recursive: true });
    writeFileSync(photo, 'on the second card');
    await scanFoldersDeltaFromMain([root]);
    await moveToTrash([photo]);
    // In the second case, the folder would have to be made for the return. Making it on the wrong
    // card would already be a mistake, even before any photo gets there.
    if (name.includes('/')) rmSync(path.dirname(photo), { recursive: true });

    // Takes the second card out and puts the first one back. The library is scanned after this, so
    // it knows the first card again when the restore is asked for.
    renameSync(card, otherDrawer);
    renameSync(drawer, card);
    await scanFoldersDeltaFromMain([root]);
    const reasons = Object.fromEntries(ids().map((id) => [id, 'otherDisk']));
    expect(await restoreFromTrash(ids())).toMatchObject({ restoredCount: 0, reasons });
    expect(existsSync(photo)).toBe(false);

    renameSync(card, drawer);
    renameSync(otherDrawer, card);
    expect(await restoreFromTrash(ids())).toMatchObject({ restoredCount: 1 });
    expect(existsSync(photo)).toBe(true);
  });

  it('never get to another card when the program was killed on their way from theirs', async () => {
    const [card, drawer, otherDrawer] = [path.dirname(root), at('drawer'), at('other drawer')];
    renameSync(card, drawer);
    const photo = path.join(makeCard('NIKON Z 8', 'BBBB-2', ['B.NEF']), 'B.NEF');
    await scanFoldersDeltaFromMain([root]);
    let journal = '';
    // Keeps the note as it is at the moment when the photo is about to be brought, and then fails
    // both the link and the copy. The photo stays on its card, and the note can be used below to
    // build the state after a kill.
    failure = (operation, filePath) => {
      if (!/link|copyFile/.test(operation) || filePath !== photo) return false;
      journal = getSetting('trashUnderWay') ?? '';
      return 'EIO';
    };
    await moveToTrash([photo]);
    failure = () => false;
    const [{ trashPath }] = JSON.parse(journal);
    mkdirSync(path.dirname(trashPath));
    // The copy keeps its time, so both places have the same version, as when a run ends between
    // copying and deleting.
    cpSync(photo, trashPath, { preserveTimestamps: true });
    // The failed move has written the note again when it ended, so the one from halfway has to be
    // put back.
    setSetting('trashUnderWay', journal);

    renameSync(card, otherDrawer);
    renameSync(drawer, card);
    // A request for nothing still may settle what was left under way. Neither this nor the next
    // one may take the first card for the home of the photo.
    await restoreFromTrash([]);
    await restoreFromTrash(ids());
    expect(existsSync(photo)).toBe(false);

    renameSync(card, drawer);
    renameSync(otherDrawer, card);
    // With the right card back, both places have the photo, so it stays in its folder, and the
    // copy in the trash goes.
    await settleInterrupted();
    expect([existsSync(photo), filesInTrash()]).toEqual([true, []]);
  });

  // Windows mounts disks at letters.
  it.skipIf(isWindows)('never return into a folder where disks are mounted', async () => {
    await moveToTrash([photos[0]]);
    const [entry] = getAllTrashEntries();
    assert(entry);
    // This path lies directly where Linux mounts disks, and is named after the folder of this test
    // so that it is not there already.
    const card = `/media/${path.basename(at())}`;
    // The time of deletion lies before any change of the folders.
    insertTrashEntry({ ...entry, originalPath: path.join(card, 'DCIM/a.nef'), deletedAt: 0 });
    // The entry that was just inserted has the highest id, which picks it out from that of the
    // real photo.
    const id = Math.max(...ids());
    expect(await restoreFromTrash([id])).toMatchObject({ failedEntries: [id] });
    expect(existsSync(card)).toBe(false);
  });

  it('are found again when the user-data folder is at another path', async () => {
    await moveToTrash(photos);
    // Closed before the copy, so that the files of the database are complete and not held when
    // they are copied and deleted.
    closeLibrary();
    cpSync(at('user-data'), at('new machine'), { recursive: true });
    rmSync(at('user-data'), { recursive: true });
    setUserDataFolder(at('new machine'));
    openLibrary();
    // The entries name their files by full paths, which still lead to the old folder. Without this
    // step, the restore would look for the files there.
    followMovedTrash();
    expect(await restoreFromTrash(ids())).toMatchObject({ restoredCount: 3 });
    expect([photos.map(existsSync), photos.map(getRating)]).toEqual([Array(3).fill(true), [4, 4, 4]]);
    expect(getAllMediaStacks()[0]?.filePaths).toEqual(photos);
  });

  it('return one by one when they had the same path, also those of one size and time', async () => {
    const [photo] = photos;
    await moveToTrash([photo]);
    shoot('100/A.NEF');
    // The content differs, while size and time are the same as those of the first photo. By size
    // and time alone, the two would pass for one photo in two places, and one of them could be
    // deleted as a needless copy.
    writeFileSync(photo, 'y');
    utimesSync(photo, 0.001, 0.001);
    await moveToTrash([photo]);
    // Both ask for the same path. One gets it, the other has to keep both its entry and its file.
    const { failedEntries, reasons } = await restoreFromTrash(ids());
    expect(ids()).toEqual(failedEntries);
    expect(filesInTrash()).toHaveLength(1);
    expect(Object.values(reasons ?? {})).toEqual(['taken']);
  });

  it('take neither place nor marks from the next photo of their name, whose folder was moved', async () => {
    const [photo] = photos;
    await moveToTrash([photo]);
    shoot('100/A.NEF');
    shoot('100/B.NEF');
    await scanFoldersDeltaFromMain([root]);
    mkdirSync(path.join(root, '2024'));
    // The folder is followed to its new path, but the `A.NEF` in it is the second photo. So the
    // place of the first one is taken there, though its old path is free.
    renameSync(path.dirname(photo), path.join(root, '2024/May'));
    const [trashed] = getAllTrashEntries();
    expect((await restoreFromTrash(ids())).reasons).toEqual({ [String(trashed?.id)]: 'taken' });
    await scanFoldersDeltaFromMain([root]);
    const moved = ['A.NEF', 'B.NEF'].map((name) => path.join(root, '2024/May', name));
    expect([...moved, trashed?.trashPath ?? ''].map(getRating)).toEqual([4, 4, 4]);
  });

  it('keep their marks when a second copy of them returns, too', async () => {
    const [photo] = photos;
    await moveToTrash([photo]);
    // Written without `shoot`, so this copy gets no marks from the test. One entry thus has a
    // rating and the other has none, and whichever returns, the 4 stars must be there.
    writeFileSync(photo, 'x');
    utimesSync(photo, 0.001, 0.001);
    await scanFoldersDeltaFromMain([root]);
    await moveToTrash([photo]);
    const { failedEntries } = await restoreFromTrash(ids());
    expect([getRating(photo), ids()]).toEqual([4, failedEntries]);
  });
});

describe('a move that fails', () => {
  it('leaves no temporary file through which the next one would replace a photo', async () => {
    const [photo] = photos;
    // Keeps temporary files from being removed, so that one may be left after a move.
    const isHeld = (operation: string, filePath: string) =>
      operation === 'rm' && filePath.endsWith('.partial');
    failure = (...given) => (isFromOtherDisk(...given) && 'EXDEV') || (isHeld(...given) && 'EBUSY');
    await moveToTrash([photo]);
    await restoreFromTrash(ids());
    const moved = path.join(root, 'moved.nef');
    // If the leftover file were still linked to the photo, writing the next copy into it would
    // also change the photo under its new name. The contents compared at the end would show that.
    renameSync(photo, moved);

    failure = (...given) => isFromOtherDisk(...given) && 'EXDEV';
    shoot('100/A.NEF');
    writeFileSync(photo, 'another');
    await moveToTrash([photo]);
    expect(await restoreFromTrash(ids())).toMatchObject({ success: true });
    expect([moved, photo].map((filePath) => readFileSync(filePath, 'utf8'))).toEqual(['x', 'another']);
  });

  // The first case fails while the photo is copied, so it never arrives. The second fails when the
  // original is to be deleted, so the photo is in both places, and the copy in the trash has to go
  // again.
  it.each<[why: string, code: string, typeof failure]>([
    [
      'the disk is full',
      'ENOSPC',
      (operation, from) =>
        (isFromOtherDisk(operation, from) && 'EXDEV') ||
        (operation === 'copyFile' && from === photos[1] && 'ENOSPC'),
    ],
    [
      'the file is held',
      'EBUSY',
      (operation, filePath) => operation === 'unlink' && filePath === photos[1] && 'EBUSY',
    ],
  ])('leaves a photo where it was: %s', async (_why, code, failing) => {
    const before = work();
    failure = failing;
    // One failure stops neither the photo before it nor the one after it. The answer names the
    // path that was left, and the code of its error for the user.
    expect(await moveToTrash(photos)).toEqual({
      success: false,
      movedCount: 2,
      failedPaths: [photos[1]],
      autoPurgedCount: 0,
      causes: [code],
    });
    expect(listed()).toEqual([photos[1]]);
    expect(filesInTrash()).toHaveLength(2);
    // There is one event, and it leaves out the photo that has stayed. Otherwise the window would
    // drop a card whose photo is still in its folder.
    expect(sentEvents.filter((each) => each.includes('files-removed-batch'))).toEqual([
      expect.not.stringContaining('101/A.NEF'),
    ]);

    failure = () => false;
    await restoreFromTrash(ids());
    expect(work()).toEqual(before);
  });

  it('of one hidden file keeps no other from going along', async () => {
    const raw = shoot('A.NEV');
    const hidden = ['A.MP4', 'A_proxy.mp4'].map((name) => path.join(root, name));
    for (const filePath of hidden) writeFileSync(filePath, 'x');
    let held = '';
    // The test does not fix which hidden file is tried first. The first one that comes is
    // remembered by `||=` and fails each time, while the other gets through.
    failure = (operation, filePath) => {
      if (!/link|copyFile/.test(operation) || !hidden.includes(filePath)) return false;
      held ||= filePath;
      return filePath === held && 'EIO';
    };
    expect(await moveToTrash([raw])).toMatchObject({ success: true });
    expect(hidden.filter(existsSync)).toEqual([held]);
    // Without its raw file, the clip that stayed is no longer hidden by anything, so it has to be
    // listed, or the user would never learn of it.
    expect(listed()).toContain(held);
  });

  it('is that of a photo which Organize finds on its way to the trash', async () => {
    const photo = shoot('100/B.JPG');
    const source = { sourceFolder: path.dirname(photo), driveDestFolder: path.join(root, 'filed') };
    // The plan is made while the photo is still in its folder, so it names a source that will be
    // gone when it is carried out.
    const { items } = await previewOrganize(configure({ ...source, localEnabled: false }));
    let organizing: ReturnType<typeof applyOrganize> | undefined;
    // Starts Organize right before the photo is deleted, and gives it 100 ms to do harm. Waiting
    // without a limit could hang: Organize may itself wait for the move to end.
    failure = async (operation, filePath) => {
      if (operation !== 'unlink' || filePath !== photo) return;
      organizing = applyOrganize(items);
      await withTimeLimit(100, organizing);
    };
    expect(await moveToTrash([photo])).toMatchObject({ movedCount: 1 });
    expect(await organizing).toMatchObject({
      appliedCount: 0,
      errors: [{ sourcePath: photo, message: expect.stringContaining('ENOENT') }],
    });
    // The time of the photo is 1 ms after the beginning of 1970, hence the folders `1970/01`.
    expect(existsSync(path.join(root, 'filed/1970/01/B.JPG'))).toBe(false);
  });

  const beginAnew = (folder: string) => {
    mkdirSync(folder);
    writeFileSync(path.join(folder, 'A.NEF'), 'another');
  };
  const bringAnother = (folder: string) => renameSync(path.join(root, '101'), folder);
  // The rating is the one expected at the old path afterwards. A file in a new folder has none,
  // while the photo from folder `101` brings its own 4 stars. The chosen photo keeps its 4 under
  // `May` in all cases.
  it.each<[what: string, when: string, begin: (folder: string) => void, rating: number]>([
    ['a new folder', 'before', beginAnew, 0],
    ['another folder of the library', 'before', bringAnother, 4],
    ['another folder of the library', 'while others are moved', bringAnother, 4],
  ])(
    'spares the next photo of a name when %s has come to the path of the chosen one, %s',
    async (_what, when, begin, rating) => {
      const [photo, other, first] = photos;
      const renamed = path.join(root, 'May');
      const exchange = () => {
        renameSync(path.dirname(photo), renamed);
        begin(path.dirname(photo));
      };
      // The photos are otherwise of one size and time. With 1 s instead of 1 ms, this one can be
      // told from the chosen one when it comes to that path.
      utimesSync(other, 1, 1);
      await scanFoldersDeltaFromMain([root]);
      if (when === 'before') exchange();
      else
        failure = (operation, filePath) => {
          // `first` is listed first in the call below, so its link comes after the choice was
          // made, but before it is the turn of `photo`.
          if (operation === 'link' && filePath === first) exchange();
          return false;
        };
      expect(await moveToTrash([first, photo])).toMatchObject({ failedPaths: [photo] });
      await scanFoldersDeltaFromMain([root]);
      expect([photo, path.join(renamed, 'A.NEF')].map(getRating)).toEqual([rating, 4]);
    },
  );

  it('finds the library informed of each photo that is deleted from its folder, whenever the power fails', async () => {
    let known: TrashEntry[] = [];
    failure = (operation, filePath) => {
      // Takes the entries as of the last flush of the log, not as the running library sees them.
      // If the photo were deleted before that flush, a power cut would leave a file in the trash
      // that no entry knows.
      if (operation === 'unlink' && filePath === photos[0]) known = flushedEntries;
      return false;
    };
    await moveToTrash([photos[0]]);
    expect(known).toMatchObject([{ originalPath: photos[0] }]);
  });

  it.each(Object.entries({ moveToTrash, directDelete }))(
    'is not that of a photo chosen twice: %s',
    async (_name, take) => {
      const [photo] = photos;
      // Both calls begin before either is finished. The second finds the photo gone, which is what
      // was asked for, so it must not be reported as a failure.
      const answers = await Promise.all([take([photo]), take([photo])]);
      expect(answers.map(({ failedPaths }) => failedPaths)).toEqual([[], []]);
    },
  );

  it('names what is no photo of the library, or gone', async () => {
    writeFileSync(path.join(root, 'letter.txt'), 'x');
    rmSync(photos[0]);
    // Three kinds of paths that can't be moved: one that is no file path, a file that the library
    // does not list, and a photo that was deleted from the disk. The photo given twice below
    // counts once.
    const others = ['kivoma-variant://ev_1', path.join(root, 'letter.txt'), photos[0]];
    expect(await moveToTrash([...others, photos[1], photos[1]])).toMatchObject({
      movedCount: 1,
      failedPaths: others,
    });
    expect(existsSync(path.join(root, 'letter.txt'))).toBe(true);
  });

  it('gives a photo back also when its copy in the trash is held, and removes that at the next start', async () => {
    await moveToTrash(photos);
    // The copy in the trash can't be deleted by either operation, but the photo is in its folder
    // again. It counts as restored, and only the cleaning up is left for later.
    failure = (operation, filePath) => /unlink|rm/.test(operation) && filePath.endsWith('A_1.NEF') && 'EBUSY';
    expect(await restoreFromTrash(ids())).toMatchObject({ restoredCount: 3 });
    failure = () => false;
    await settleInterrupted();
    expect(filesInTrash()).toEqual([]);
    expect(listed().sort()).toEqual(photos);
  });

  it('deletes no photo from the trash because its disk fails to answer', async () => {
    const [photo] = photos;
    await moveToTrash([photo]);
    shoot('100/A.NEF');
    await moveToTrash([photo]);
    const [, second] = getAllTrashEntries();
    // The two entries have one original path, and their files are alike in size and time. An error
    // other than a missing file says nothing about whether it is there, so neither the file nor
    // its entry may be dropped.
    failure = (operation, filePath) => operation === 'lstat' && filePath === second?.trashPath && 'EIO';
    expect(await restoreFromTrash(ids())).toMatchObject({ restoredCount: 1 });
    expect(getAllTrashEntries()).toEqual([second]);
    expect(filesInTrash()).toHaveLength(1);
  });

  it.each([
    ['on the same disk', false],
    ['from another disk', true],
  ])(
    'deletes no version of a photo that is saved while it goes to the trash, %s',
    async (_where, isCopied) => {
      const [photo] = photos;
      failure = (operation, filePath) => {
        if (isCopied && isFromOtherDisk(operation, filePath)) return 'EXDEV';
        // Applies to the first attempt only, while the photo still has its 1 byte. Any further
        // attempt to delete it would be let through, and would then hit the newly saved version.
        if (operation !== 'unlink' || filePath !== photo || statSync(photo).size > 1) return false;
        // Many programs write a new file, and give it the name of the old one.
        writeFileSync(at('saving'), 'edited elsewhere');
        renameSync(at('saving'), photo);
        return 'EBUSY';
      };
      expect(await moveToTrash([photo])).toMatchObject({ failedPaths: [photo] });
      expect(readFileSync(photo, 'utf8')).toBe('edited elsewhere');
      expect([getRating(photo), listed().includes(photo)]).toEqual([4, true]);
      // The trash keeps the version that it had received, with its 1 byte, so both versions
      // survive. The marks stay with the photo in the folder.
      expect(getAllTrashEntries()).toMatchObject([{ originalPath: photo, fileSize: 1 }]);
    },
  );

  it('because its card was pulled leaves the marks to the photo on that, though another card comes first', async () => {
    const [photo] = photos;
    const card = path.dirname(root);
    const drawer = at('drawer');
    // The card goes away when the copy is in the trash and the original is about to be deleted.
    // Whether the original is still there can't be found out now.
    failure = (operation, filePath) => {
      if (operation !== 'unlink' || filePath !== photo) return false;
      renameSync(card, drawer);
      return 'EIO';
    };
    expect(await moveToTrash([photo])).toMatchObject({ failedPaths: [photo] });
    failure = () => false;
    makeCard('NIKON Z 8', 'BBBB-2', []);
    // The other card even has the folder, only without the photo. From this alone it would seem
    // that the original was deleted, and the marks would go to the copy in the trash.
    mkdirSync(path.dirname(photo));
    await settleInterrupted();

    rmSync(card, { recursive: true });
    renameSync(drawer, card);
    // The note has to have survived the first attempt, or this one would not know of the photo any
    // more.
    await settleInterrupted();
    expect([listed().includes(photo), getRating(photo), filesInTrash()]).toEqual([true, 4, []]);
  });

  it.each([
    ['at the next start', settleInterrupted],
    ['before the trash is emptied', () => permanentDelete('all')],
    ['instead of a restore', () => restoreFromTrash(ids())],
  ])('because its folder was renamed leaves the marks to the photo in that, %s', async (_when, settle) => {
    const [photo] = photos;
    const renamed = path.join(root, 'May');
    // Its marker shows that it is the same folder.
    await scanFoldersDeltaFromMain([root]);
    // The folder gets its new name right before the deletion, which then finds nothing at the old
    // path. The check for existence keeps a second attempt from renaming a folder that is gone.
    failure = (operation, filePath) => {
      if (operation === 'unlink' && filePath === photo && existsSync(photo))
        renameSync(path.dirname(photo), renamed);
      return false;
    };
    expect(await moveToTrash([photo])).toMatchObject({ failedPaths: [photo] });
    await scanFoldersDeltaFromMain([root]);
    await settle();
    const moved = path.join(renamed, 'A.NEF');
    // The original still exists in the renamed folder, so the marks belong there, and the copy in
    // the trash is one too many.
    expect([listed().includes(moved), getRating(moved), filesInTrash()]).toEqual([true, 4, []]);
  });

  it('leaves the marks with a photo that is saved anew while its copy in the trash is held', async () => {
    const [photo] = photos;
    await moveToTrash([photo]);
    failure = (operation, filePath) => /unlink|rm/.test(operation) && filePath.endsWith('A.NEF') && 'EBUSY';
    await restoreFromTrash(ids());
    failure = () => false;
    // Deleted before it is written: on one disk, the photo and its copy in the trash may be two
    // names of one file, and writing into it would change both.
    rmSync(photo);
    writeFileSync(photo, 'edited elsewhere');
    await settleInterrupted();
    expect([getRating(photo), listed().includes(photo)]).toEqual([4, true]);
    expect(getAllTrashEntries()).toMatchObject([{ originalPath: photo, fileSize: 1 }]);
  });
});

describe('deleting for good', () => {
  it('takes what was asked for with all that was stored for it, and keeps the entry of what is still there', async () => {
    const [first, second, third] = photos;
    await moveToTrash([first, second]);
    const [entry, held] = getAllTrashEntries();
    // A player that has just closed holds its clip for a moment only.
    const untilReleased = ['EBUSY'];
    // The held file refuses each time. For others, `pop` gives `EBUSY` once and then nothing, so
    // the first attempt fails and the next one succeeds: deleting has to be tried again before it
    // is given up.
    failure = (operation, filePath) =>
      operation === 'rm' && (filePath === held?.trashPath ? 'EBUSY' : (untilReleased.pop() ?? false));
    await permanentDelete('all');
    expect(getAllTrashEntries()).toEqual([held]);
    expect(filesInTrash()).toEqual(['A_1.NEF']);
    expect(JSON.stringify(work())).not.toContain(`"filePath":"${entry?.trashPath}"`);
    // Metadata that is read from the remaining file must still be stored.
    expect(isUnderFormerRoot(held?.trashPath ?? '')).toBe(false);

    // A damaged row must not delete a photo.
    if (held) insertTrashEntry({ ...held, trashPath: third });
    failure = () => false;
    // The unit now has two entries, the real one and one whose path leads to a photo in its
    // folder. The purge deletes the file in the trash, but must not follow a path that leads out
    // of it.
    await purgeTrashUnits([held?.trashUnitId ?? '']);
    expect(getAllTrashEntries()).toMatchObject([{ trashPath: third }]);
    expect(existsSync(third)).toBe(true);
    expect(inTrash()).toEqual([]);
  });

  it('of photos in their folders spares those that the library shows otherwise', async () => {
    const [first, second, third] = photos;
    // The library still lists 1 byte for this photo, so the user has not seen what is there now.
    // Deleting for good can't be undone, so it is refused.
    writeFileSync(second, 'another photo');
    const letter = path.join(root, 'letter.txt');
    writeFileSync(letter, 'x');
    expect(await directDelete([first, second, letter])).toEqual({
      deletedCount: 1,
      failedPaths: [second, letter],
    });
    expect(listed().sort()).toEqual([second, third]);
    expect(photos.map((photo) => existsSync(photo))).toEqual([false, true, true]);
  });

  it('of a photo that was saved again fails, until the scan for which that asks', async () => {
    // Only timers are replaced. Work on files goes on in real time, so the test has to wait for
    // its results after it has moved the clock.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
    startVolumeWatcher();
    onTestFinished(() => {
      stopVolumeWatcher();
      vi.useRealTimers();
    });
    const untilScanIsAskedFor = async () => {
      vi.advanceTimersByTime(3_000);
      await vi.waitFor(() => expect(sentEvents.join()).toContain('volume-status-changed'));
      sentEvents.length = 0;
    };
    // The scan that is asked for at the beginning is used up here, so the next request can only
    // come from the deletion that fails.
    await rootsForLoad(openPage('main'));
    await untilScanIsAskedFor();
    const [photo] = photos;
    writeFileSync(photo, 'cropped elsewhere');
    expect(await directDelete([photo])).toMatchObject({ failedPaths: [photo] });
    await untilScanIsAskedFor();
    await scanFoldersDeltaFromMain([root]);
    expect(await directDelete([photo])).toMatchObject({ failedPaths: [] });
  });

  it('spares a photo that the library has found at another path meanwhile', async () => {
    const [photo] = photos;
    // Not awaited, so the folder is moved in the records before the deletion gets past its first
    // wait. The file itself stays where it was, and its old path is no longer one that the library
    // knows.
    const deleting = directDelete([photo]);
    moveFolder(path.dirname(photo), path.join(root, 'May'), root);
    expect(await deleting).toEqual({ deletedCount: 0, failedPaths: [photo] });
    expect(existsSync(photo)).toBe(true);
  });

  it.each<[what: string, remove: (photo: string) => void, isDeleted: boolean]>([
    ['takes a photo for deleted that is gone, whatever its share reports', (photo) => rmSync(photo), true],
    [
      'forgets nothing when the share has gone away',
      () => renameSync(path.dirname(root), at('drawer')),
      false,
    ],
    [
      'forgets nothing when the share has left the folder over which it was mounted',
      () => {
        renameSync(path.dirname(root), at('drawer'));
        mkdirSync(root, { recursive: true });
      },
      false,
    ],
  ])('%s', async (_what, remove, isDeleted) => {
    const photo = shoot('A.NEF');
    failure = (operation, filePath) => {
      // The deletion reports `EIO`, which leaves open whether it worked. So the code has to look
      // for itself: only a missing photo in a root that is still in place counts as deleted.
      if (operation !== 'unlink' || filePath !== photo) return false;
      remove(photo);
      return 'EIO';
    };
    expect(await directDelete([photo])).toEqual({
      deletedCount: isDeleted ? 1 : 0,
      failedPaths: isDeleted ? [] : [photo],
    });
    expect([listed().includes(photo), getRating(photo)]).toEqual(isDeleted ? [false, 0] : [true, 4]);
  });

  it('spares a photo that has come to the path of the chosen one meanwhile', async () => {
    const [photo] = photos;
    await moveToTrash([photo]);
    shoot('100/A.NEF');
    utimesSync(photo, 1, 1);
    await scanFoldersDeltaFromMain([root]);
    // The photo chosen for deletion has a time of 1 s, the one in the trash 1 ms. When it is the
    // turn of the deletion, the first has gone to the trash and the other has returned to the
    // path, where it must not be deleted in its stead.
    const [, , { failedPaths }] = await Promise.all([
      moveToTrash([photo]),
      restoreFromTrash(ids()),
      directDelete([photo]),
    ]);
    expect([existsSync(photo), failedPaths]).toEqual([true, [photo]]);
  });

  it('of a photo in its folder leaves nothing to the next one of its name', async () => {
    const [photo, other] = photos;
    setSetting('fileLuts', JSON.stringify({ [photo]: '/luts/warm.cube', [other]: '/luts/cold.cube' }));
    sentEvents.length = 0;
    await directDelete([photo]);
    const channels = sentEvents.map((each) => each.split(' ')[1]);
    // If the windows heard of the marks first, they would show the photo without them for a
    // moment, before it goes.
    expect(channels.indexOf('files-removed-batch')).toBeLessThan(channels.indexOf('rating:updated'));
    // This table holds the path on purpose: it notes what is still to be deleted elsewhere, as the
    // check of the pending deletions shows.
    const left = work().filter(([table]) => table !== 'deleted_file_infos');
    expect(JSON.stringify(left)).not.toContain(withSlashes(photo));
    expect(getPendingFileInfoDeletions()).toEqual([photo]);
    expect([getRating(other), getAllMediaStacks()[0]?.filePaths]).toEqual([4, photos.slice(1)]);

    // Takes the last event of each kind, since that is what the windows end up with. It has to
    // name the other photo, whose data stays, and not the deleted one.
    const [luts, variants, stacks] = [
      'file-luts:updated',
      'edit-variants:updated',
      'media-stacks:updated',
    ].map((channel) => sentEvents.filter((each) => each.includes(channel)).at(-1));
    for (const each of [luts, variants, stacks]) {
      expect(each).toContain('101/A.NEF');
      expect(each).not.toContain('100/A.NEF');
    }
  });

  it('that was cut off is finished by the next start, for what is gone', async () => {
    const [gone, kept, next] = photos;
    // The note names three photos, as if the run had ended halfway: one is deleted, one is
    // untouched, and one has been replaced by a file of another size. Only the untouched one keeps
    // its marks.
    setSetting('deletionUnderWay', JSON.stringify(photos));
    rmSync(gone);
    writeFileSync(next, 'the next photo of the name');
    await finishDeletion();
    expect(photos.map(getRating)).toEqual([0, 4, 0]);
    expect(listed()).toContain(kept);
    expect(listed()).not.toContain(gone);
  });

  it('that was cut off forgets nothing of a photo whose folder was renamed, and begun anew', async () => {
    const [photo] = photos;
    await scanFoldersDeltaFromMain([root]);
    setSetting('deletionUnderWay', JSON.stringify([photo]));
    renameSync(path.dirname(photo), path.join(root, 'May'));
    // The old path of the folder exists again, but without the photo. That looks like a finished
    // deletion, though the photo is unharmed in the renamed folder, and the next scan has to find
    // its marks.
    mkdirSync(path.dirname(photo));
    writeFileSync(path.join(path.dirname(photo), 'B.NEF'), 'another');
    await finishDeletion();
    await scanFoldersDeltaFromMain([root]);
    expect(getRating(path.join(root, 'May/A.NEF'))).toBe(4);
  });

  it('that was cut off forgets nothing when the card is away, though its folder is left', async () => {
    const photo = shoot('A.NEF');
    setSetting('deletionUnderWay', JSON.stringify([photo]));
    renameSync(path.dirname(root), at('drawer'));
    mkdirSync(root, { recursive: true });
    // The empty folder gets a time long past, like one over which a card was mounted and in which
    // nothing was deleted. So the missing photo proves nothing, and its marks stay.
    utimesSync(root, 1, 1);
    await finishDeletion();
    expect([listed().includes(photo), getRating(photo)]).toEqual([true, 4]);
  });
});
