import { existsSync, mkdirSync, readFileSync, truncateSync, utimesSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it } from 'vitest';
import { canMakeHoles } from '../../common/testing/platforms.ts';
import { addRoot } from '../folders/index.ts';
import { makeCard, openPage, sentEvents, withVolumes } from '../folders/testing/exampleVolumes.ts';
import { scanFoldersDeltaFromMain } from '../scan/index.ts';
import {
  batchSetRating,
  closeLibrary,
  getAllTrashEntries,
  getPersistedFiles,
  getRating,
  openLibrary,
  setSetting,
} from '../store/index.ts';
import { setVolumeSystem, volumeSystem } from '../volumes/index.ts';
import { directDelete, moveToTrash, permanentDelete, restoreFromTrash } from './index.ts';
import { getTrashInfo } from './sidecars.ts';
import { checkRoomFor, setTrashSizeLimit } from './sizeLimit.ts';
import { clipOf, exifOf, jpegOf, type Origin } from './testing/cameraFiles.ts';

withVolumes();

const firmware = 'Digital Camera X-T3 Ver3.01';
const makerNote = 'FUJIFILM';

it.each<[what: string, jpeg: Origin, belongs: boolean, raw?: Origin]>([
  ["the camera's JPEG", { software: firmware, makerNote }, true],
  ['one from a camera that names its firmware only there', { software: 'Ver.1.00', makerNote }, true, {}],
  ['one from a camera that names it only in the RAW file', { makerNote }, true],
  [
    'one whose RAW file was converted',
    { software: firmware, makerNote },
    true,
    { software: 'Converter 17.4' },
  ],
  ['our export', { software: 'Kivo Mediascope' }, false],
  ["another program's JPEG", { software: 'Darkroom 23.1', makerNote }, false, {}],
  ['one that a program has saved without its name', { makerNote, changed: '2024:05:04 10:00:00' }, false, {}],
  ['one without any origin', { taken: '', makerNote }, false, { taken: '' }],
  ["another camera's photo", { model: 'X-T5', software: firmware, makerNote }, false],
  ['another photo of that camera', { taken: '2023:01:01 00:00:00', software: firmware, makerNote }, false],
])(
  '%s beside a RAW file is hidden, and goes with it only if it belongs to it',
  async (_what, origin, belongs, rawOrigin = { software: firmware }) => {
    const root = makeCard('Photos', 'AAAA-1', []);
    const [jpeg, raw] = [path.join(root, 'dsc_1.JPG'), path.join(root, 'DSC_1.NEF')];
    const state = () => ({
      listed: getPersistedFiles().map(({ filePath }) => path.basename(filePath)),
      there: [jpeg, raw].filter(existsSync).map((filePath) => path.basename(filePath)),
    });
    const scan = () => scanFoldersDeltaFromMain([root]);
    await addRoot(root);
    openPage('main');

    writeFileSync(jpeg, jpegOf(origin));
    await scan();
    batchSetRating([jpeg], 3);
    writeFileSync(raw, exifOf(rawOrigin));
    await scan();
    const together = { listed: ['DSC_1.NEF'], there: ['dsc_1.JPG', 'DSC_1.NEF'] };
    // Marks never go to another photo.
    const isOfOtherShot = Boolean(origin.model || origin.taken);
    expect([state(), getRating(raw)]).toEqual([together, isOfOtherShot ? 0 : 3]);
    expect(sentEvents.some((each) => /files-removed-batch.*dsc_1.JPG/.test(each))).toBe(true);
    batchSetRating([raw], 0);

    const left = belongs ? { listed: [], there: [] } : { listed: ['dsc_1.JPG'], there: ['dsc_1.JPG'] };
    const hiddenCount = belongs ? 1 : 0;
    expect(await checkRoomFor([raw])).toMatchObject({ hiddenCount });
    expect(await moveToTrash([raw])).toMatchObject({ success: true, movedCount: 1 });
    expect(state()).toEqual(left);
    expect(getTrashInfo()).toMatchObject({ entries: [{ fileName: 'DSC_1.NEF', hiddenCount }] });
    await scan();
    closeLibrary();
    openLibrary();
    expect(state()).toEqual(left);

    expect(await restoreFromTrash([getTrashInfo().entries[0]?.id ?? 0])).toMatchObject({ restoredCount: 1 });
    await scan();
    expect([state(), getRating(raw), getAllTrashEntries()]).toEqual([together, 0, []]);

    await directDelete([raw]);
    expect(state()).toEqual(left);
  },
);

it('a JPEG with a card of its own stays when only its RAW file is chosen, and is no follower when both are', async () => {
  const root = makeCard('Photos', 'AAAA-1', []);
  const [jpeg, raw] = [path.join(root, 'DSC_1.JPG'), path.join(root, 'DSC_1.NEF')];
  await addRoot(root);
  writeFileSync(jpeg, jpegOf({ makerNote }));
  writeFileSync(raw, exifOf({}));
  setSetting('show-jpeg-sidecars', 'true');
  await scanFoldersDeltaFromMain([root]);
  // It applies to the next scan.
  setSetting('show-jpeg-sidecars', 'false');
  await moveToTrash([raw]);
  expect(existsSync(jpeg)).toBe(true);
  await restoreFromTrash(getAllTrashEntries().map(({ id }) => id));

  await moveToTrash([raw, jpeg]);
  const { entries } = getTrashInfo();
  expect(entries.map(({ hiddenCount }) => hiddenCount)).toEqual([0, 0]);
  await permanentDelete(
    'displayed',
    entries.filter(({ fileName }) => fileName === 'DSC_1.NEF').map(({ id }) => id),
  );
  expect(getAllTrashEntries()).toMatchObject([{ fileName: 'DSC_1.JPG' }]);
});

it('a JPEG stays in the trash when its RAW file does, as another photo has that name', async () => {
  const root = makeCard('Photos', 'AAAA-1', []);
  const [jpeg, raw] = [path.join(root, 'DSC_1.JPG'), path.join(root, 'DSC_1.NEF')];
  await addRoot(root);
  for (const taken of ['2024:05:03 09:15:02', '2025:05:03 09:15:02']) {
    writeFileSync(raw, exifOf({ taken }));
    if (taken.startsWith('2025')) writeFileSync(jpeg, jpegOf({ taken, makerNote }));
    await scanFoldersDeltaFromMain([root]);
    await moveToTrash([raw]);
  }
  expect(await restoreFromTrash(getTrashInfo().entries.map(({ id }) => id))).toMatchObject({
    restoredCount: 1,
  });
  expect([existsSync(raw), existsSync(jpeg)]).toEqual([true, false]);
  expect(getTrashInfo().entries).toMatchObject([{ fileName: 'DSC_1.NEF', hiddenCount: 1 }]);
});

const begunAt = Date.UTC(2024, 4, 3, 9, 15, 2);
it.each<[what: string, name: string, content: Buffer | string, goesToTrash: boolean, isDeleted: boolean]>([
  ["the camera's proxy", 'A.MP4', clipOf(begunAt), true, true],
  ['a proxy that was made later', 'A_proxy.mp4', clipOf(begunAt + 3_600_000), true, true],
  ['a film that was made later', 'A.mp4', clipOf(begunAt + 3_600_000), false, false],
  ["a clip that doesn't tell", 'A.mp4', 'x', true, false],
])(
  '%s beside a RAW clip goes with it only if it belongs to it, whatever the times of the files',
  async (_what, name, content, goesToTrash, isDeleted) => {
    const root = makeCard('Clips', 'AAAA-1', []);
    const [raw, clip] = [path.join(root, 'A.NEV'), path.join(root, name)];
    await addRoot(root);
    writeFileSync(raw, clipOf(begunAt));
    writeFileSync(clip, content);
    if (isDeleted) utimesSync(clip, 1e9, 1e9);
    await scanFoldersDeltaFromMain([root]);
    await moveToTrash([raw]);
    expect(existsSync(clip)).toBe(!goesToTrash);
    await restoreFromTrash(getTrashInfo().entries.map(({ id }) => id));
    await scanFoldersDeltaFromMain([root]);
    expect([existsSync(clip), getPersistedFiles()]).toMatchObject([true, [{ filePath: raw }]]);
    setTrashSizeLimit(1e-9);
    expect(await checkRoomFor([raw])).toMatchObject({ exceedsLimit: true, hiddenCount: isDeleted ? 1 : 0 });
    await directDelete([raw]);
    expect([existsSync(raw), existsSync(clip)]).toEqual([false, !isDeleted]);
    expect(getPersistedFiles().map(({ filePath }) => filePath)).toEqual(isDeleted ? [] : [clip]);
  },
);

it('proxies of two folders have one name, and return to their own', async () => {
  const root = makeCard('Clips', 'AAAA-1', []);
  const files = ['one/A.NEV', 'one/A_proxy.mp4', 'two/A_proxy.mp4'].map((name) => path.join(root, name));
  const [clip = '', , alone = ''] = files;
  await addRoot(root);
  for (const filePath of files) {
    mkdirSync(path.dirname(filePath), { recursive: true });
    writeFileSync(filePath, filePath);
  }
  await scanFoldersDeltaFromMain([root]);
  expect(await moveToTrash([alone, clip])).toMatchObject({ movedCount: 2 });
  expect(files.filter(existsSync)).toEqual([]);
  await restoreFromTrash(getTrashInfo().entries.map(({ id }) => id));
  expect(files.map((filePath) => readFileSync(filePath, 'utf8'))).toEqual(files);
});

it.runIf(canMakeHoles)(
  'a JPEG that is only in a cloud is not fetched for the question, and counts',
  async () => {
    const root = makeCard('Photos', 'AAAA-1', []);
    const [jpeg, raw] = [path.join(root, 'DSC_1.JPG'), path.join(root, 'DSC_1.NEF')];
    await addRoot(root);
    writeFileSync(raw, exifOf({}));
    writeFileSync(jpeg, '');
    truncateSync(jpeg, 5_000);
    await scanFoldersDeltaFromMain([root]);
    setVolumeSystem({ ...volumeSystem(), platform: 'darwin' });
    expect(await checkRoomFor([raw])).toMatchObject({ hiddenCount: 1 });
  },
);
