import { existsSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it } from 'vitest';
import { sampleMedia } from '../../common/testing/sampleMedia.ts';
import { addRoot } from '../folders/index.ts';
import { makeCard, openPage, sentEvents, withVolumes } from '../folders/testing/exampleVolumes.ts';
import { scanFoldersDeltaFromMain } from '../scan/index.ts';
import {
  batchSetRating,
  closeCache,
  getAllTrashEntries,
  getPersistedFiles,
  getRating,
  initCache,
  setSetting,
} from '../store/index.ts';
import { isCameraJpegOf } from './cameraJpeg.ts';
import { directDelete, moveToTrash, permanentDelete, restoreFromTrash } from './index.ts';
import { getTrashInfo } from './sidecars.ts';
import { checkRoomFor } from './sizeLimit.ts';
import { exifOf, jpegOf, type Origin } from './testing/cameraFiles.ts';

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
    closeCache();
    initCache();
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

it.skipIf(!existsSync(sampleMedia())).each([
  ['nikon-d90', 'nikon-d90.nef', true],
  ['olympus-ep3', 'olympus-ep3.orf', true],
  ['nikon-d90', 'olympus-ep3.orf', false],
  ['cmyk', 'nikon-d90.nef', false],
])("the JPEG %s is the camera's own of %s: %s", async (jpeg, raw, isOwn) => {
  expect(await isCameraJpegOf(sampleMedia('jpeg', `${jpeg}.jpg`), sampleMedia('raw', raw))).toBe(isOwn);
});
