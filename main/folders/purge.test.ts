import { existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { removePage } from '../../bridge/main/index.ts';
import { withSlashes } from '../../common/testing/platforms.ts';
import {
  batchSetRating,
  getAllRatings,
  getFilePathsOfRoot,
  getOrganizeDb,
  getPendingFileInfoDeletions,
  getPersistedFiles,
  getThumbnailDir,
  upsertPersistedFiles,
} from '../store/index.ts';
import { foldersAsVolumes, setVolumeSystem, type VolumeSystem } from '../volumes/index.ts';
import { addRoot, ensureManagedFolderForPath, purgeMissingFiles, removeRoot } from './index.ts';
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

const photos = ['a.nef', 'b.nef', 'c.nef'];
const card = () => path.join(volumesFolder(), 'Card');
let root: string;

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  root = makeCard('Card', 'AAAA-1', photos);
  await addRoot(root);
  for (const name of photos) listAndMark(path.join(root, name), root);
});
afterEach(() => {
  vi.restoreAllMocks();
});

const remove = (name: string) => rmSync(path.join(root, name));
const eject = () => renameSync(card(), at('drawer'));
const swap = () => {
  eject();
  makeCard('Card', 'BBBB-2', []);
};

/** A purge identifies the volumes before it looks for files, and before it forgets them. */
function afterLook(wanted: number, happen: () => void, run: VolumeSystem['run']): VolumeSystem['run'] {
  let looks = 0;
  return async (tool, args) => {
    const answer = await run(tool, args);
    if (++looks === wanted) happen();
    return answer;
  };
}

it('forgets what is gone from a card, with what was made from it', async () => {
  const gone = path.join(root, 'a.nef');
  const thumbnail = path.join(getThumbnailDir(), `${'a'.repeat(64)}_thumb.jpg`);
  getOrganizeDb().prepare('UPDATE cache SET thumbPath = ? WHERE filePath = ?').run(thumbnail, gone);
  writeFileSync(thumbnail, '');
  remove('a.nef');
  expect(await purgeMissingFiles()).toEqual([gone]);
  expect(getPersistedFiles()).toHaveLength(2);
  expect(getAllRatings()).not.toHaveProperty([gone]);
  await vi.waitFor(() => expect(existsSync(thumbnail)).toBe(false));
});

it('forgets all files of a folder that the user emptied', async () => {
  for (const name of [...photos, 'kivoma.dat']) remove(name);
  expect(await purgeMissingFiles()).toHaveLength(3);
  expect(getPersistedFiles()).toEqual([]);
});

describe('a renamed folder, whose files are not gone, is followed', () => {
  const folder = (name: string) => path.join(root, name);
  const rename = () => renameSync(folder('May'), folder('Coast'));

  it.each<[when: string, arrange: (system: VolumeSystem) => Partial<VolumeSystem>]>([
    [
      'before',
      () => {
        rename();
        return {};
      },
    ],
    ['while files are looked for', ({ run }) => ({ run: afterLook(1, rename, run) })],
    [
      'before another got its name',
      () => {
        rename();
        mkdirSync(folder('May'));
        return {};
      },
    ],
  ])('%s', async (_when, arrange) => {
    mkdirSync(folder('May'));
    writeFileSync(path.join(folder('May'), 'd.nef'), '');
    await ensureManagedFolderForPath(folder('May'), root);
    listAndMark(path.join(folder('May'), 'd.nef'), root);
    const before = allRecords();

    const system = foldersAsVolumes(volumesFolder());
    setVolumeSystem({ ...system, ...arrange(system) });
    expect(await purgeMissingFiles()).toEqual([]);
    expect(allRecords()).toBe(before.replaceAll(withSlashes(folder('May')), withSlashes(folder('Coast'))));
  });
});

it.each<[doubt: string, arrange: (system: VolumeSystem) => Partial<VolumeSystem>]>([
  ['the card is ejected while its files are looked for', ({ access }) => ({ access: first(eject, access) })],
  ['the card is swapped while its files are looked for', ({ access }) => ({ access: first(swap, access) })],
  [
    // The next card in a reader can get the device number of the one before.
    'the card is swapped after it was last identified',
    ({ run }) => ({ run: afterLook(2, swap, run), deviceOf: () => 1n }),
  ],
  [
    'a file returns before it is forgotten',
    ({ run }) => ({ run: afterLook(2, () => writeFileSync(path.join(root, 'a.nef'), ''), run) }),
  ],
  [
    'a file cannot be read',
    ({ access }) => ({
      access: async (file) => {
        if (file.endsWith('b.nef')) throw Object.assign(new Error(), { code: 'EIO' });
        return access(file);
      },
    }),
  ],
  [
    'a file lies outside the root',
    () => {
      listAndMark(at('elsewhere.nef'), root);
      return {};
    },
  ],
  ['the volume has no identity any more', () => ({ run: () => Promise.reject(new Error()) })],
])('forgets nothing when %s', async (_doubt, arrange) => {
  remove('a.nef');
  const system = foldersAsVolumes(volumesFolder());
  setVolumeSystem({ ...system, ...arrange(system) });
  const before = allRecords();
  const onSpared = vi.fn();
  expect(await purgeMissingFiles(onSpared)).toEqual([]);
  expect(allRecords()).toBe(before);
  expect(onSpared.mock.calls).toEqual([[root]]);
});

/** Has something happen when the first of the files is looked for. */
function first(happen: () => void, access: VolumeSystem['access']): VolumeSystem['access'] {
  let happened = false;
  return async (file) => {
    if (!happened && file.endsWith('.nef')) {
      happened = true;
      happen();
    }
    return access(file);
  };
}

describe('many files, which are forgotten batch by batch', () => {
  const BATCH_SIZE = 256;
  const COUNT = 300;

  beforeEach(() => {
    const missing = Array.from({ length: COUNT }, (_, number) => {
      const fileName = `${1000 + number}.nef`;
      const file = { filePath: path.join(root, fileName), fileName, folderPath: root, hash: '' };
      const kind = { extension: '.nef', codecType: 'NEF', mediaType: 'still' } as const;
      return { ...file, ...kind, fileSize: 1, mtime: 1 };
    });
    upsertPersistedFiles(missing);
    batchSetRating(
      missing.map(({ filePath }) => filePath),
      3,
    );
  });

  const rated = () => Object.values(getAllRatings()).filter((rating) => rating === 3).length;
  /** How many files were reported as removed to each window. */
  const removedCounts = () =>
    sentEvents.flatMap((event) => {
      const [window, channel, ...payload] = event.split(' ');
      return channel === 'files-removed-batch' ? [[window, JSON.parse(payload.join(' ')).length]] : [];
    });
  const betweenBatches = (happen: () => void) => {
    // The next card in a reader can get the device number of the one before.
    setVolumeSystem({ ...foldersAsVolumes(volumesFolder()), deviceOf: () => 1n });
    const look = () => void (getPersistedFiles().length < COUNT ? happen() : setImmediate(look));
    look();
  };

  it.each([
    ['the card is ejected', eject],
    ['the card is swapped', swap],
    ['one of them returns', () => writeFileSync(path.join(root, '1299.nef'), '')],
  ])('spares the rest when %s', async (_doubt, happen) => {
    openPage('main');
    betweenBatches(happen);
    expect(await purgeMissingFiles()).toHaveLength(BATCH_SIZE);
    expect([getPersistedFiles().length, rated()]).toEqual([3 + COUNT - BATCH_SIZE, COUNT - BATCH_SIZE]);
    expect(removedCounts()).toEqual([['main', BATCH_SIZE]]);
  });

  it('spares all when one of them returns before the first is forgotten', async () => {
    const system = foldersAsVolumes(volumesFolder());
    let looks = 0;
    const access = async (file: string) => {
      if (file.endsWith('1299.nef') && ++looks === 2) writeFileSync(file, '');
      return system.access(file);
    };
    setVolumeSystem({ ...system, access });
    expect(await purgeMissingFiles()).toEqual([]);
    expect(rated()).toBe(COUNT);
  });

  it('leaves no word for the cloud of a root that the user removes meanwhile', async () => {
    let removing: unknown;
    betweenBatches(() => {
      removing = removeRoot(root);
    });
    expect(await purgeMissingFiles()).toHaveLength(BATCH_SIZE);
    await removing;
    expect(getPendingFileInfoDeletions()).toHaveLength(BATCH_SIZE);
  });

  it('goes on when a window closes, and notifies those that are there', async () => {
    const { id } = openPage('main');
    betweenBatches(() => {
      removePage(id);
      openPage('preview');
    });
    expect(await purgeMissingFiles()).toHaveLength(COUNT);
    expect(getFilePathsOfRoot(root)).toHaveLength(3);
    expect(removedCounts()).toEqual([['preview', COUNT]]);
  });

  it('forgets each of them once when a second purge begins meanwhile', async () => {
    let second: Promise<string[]> | undefined;
    betweenBatches(() => {
      second = purgeMissingFiles();
    });
    const purged = [...(await purgeMissingFiles()), ...((await second) ?? [])];
    expect([purged.length, new Set(purged).size]).toEqual([COUNT, COUNT]);
    expect(getFilePathsOfRoot(root)).toHaveLength(3);
  });
});
