/*
 * Checks what phones are told about the library, mostly by asking a test server over its API and
 * comparing the JSON. Before each test the same four stills and one movie are stored, with index
 * values, a rating and an edit, and the tests then change these records as they need. The expected
 * names and counts all rest on that setup, so a change to it reaches most tests.
 */
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { pick, range } from 'es-toolkit';
import sharp from 'sharp';
import { beforeEach, expect, it } from 'vitest';
import { mapAfPointToDisplayBox } from '../../../common/metadata/orientation.ts';
import type { RemoteLibraryListing } from '../../../common/remote/library.ts';
import {
  addPersistedFolder,
  clearCustomTagsFromFiles,
  deleteEditParams,
  getFileIndexEntry,
  getOrganizeDb,
  openLibrary,
  saveFolderLabels,
  setCachedEntry,
  setColorLabel,
  setEditParams,
  setRating,
  upsertPersistedFiles,
} from '../../store/index.ts';
import { listed, seen } from '../../store/testing/exampleRecords.ts';
import { withTemporaryUserData } from '../../store/testing/temporaryLibrary.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import { fileIdOf } from '../testing/examplePhone.ts';
import { withServer } from '../testing/exampleServer.ts';
import { buildRemoteFolders, countByDirectory } from './folders.ts';
import { VALUE_ORDERS } from './valueOrder.ts';

const [NINE, TEN, DEEP, UNDATED] = [
  '/photos/DSC_9.nef',
  '/photos/DSC_10.nef',
  '/photos/a/b/abc.jpg',
  '/old/zero.nef',
];

/**
 * Writes straight into the index table. REPLACE drops the whole earlier row, so columns that are
 * not given again lose their values.
 */
function index(filePath: string, values: Record<string, string | number>): void {
  const columns = Object.keys(values);
  getOrganizeDb()
    .prepare(
      `REPLACE INTO file_index (filePath, updatedAt, ${columns}) VALUES (?, 0, ${columns.map(() => '?')})`,
    )
    .run(filePath, ...Object.values(values));
}

withTemporaryUserData();
beforeEach(() => {
  openLibrary();
  addPersistedFolder('/photos');
  // By date the stills run DSC_9 (May 1), abc (May 2, from its file time), DSC_10 (May 3, from the
  // overridden time). A file time of 0 leaves zero.nef undated. DSC_10 and DSC_9 share a size, so
  // their names decide between them. The movie must appear in no list.
  upsertPersistedFiles([
    listed(TEN, { fileSize: 5 }),
    listed(NINE, { fileSize: 5 }),
    listed(DEEP, { codecType: 'JPEG', fileSize: 9, mtime: new Date(2024, 4, 2, 23, 59).getTime() }),
    listed(UNDATED, { folderPath: '/old', mtime: 0 }),
    listed('/photos/clip.mov', { mediaType: 'movie' }),
  ]);
  index(NINE, { creationTime: '2024-05-01 10:00:00', cameraModel: 'A', lensModel: 'Wide', iso: '1600' });
  index(TEN, {
    creationTime: '2020-01-01',
    overriddenCreationTime: '2024-05-03 10:00',
    cameraModel: 'B ',
    lensModel: 'Tele',
    iso: '200',
  });
  setRating(NINE, 4);
  setEditParams(TEN, '{}', null);
});
const server = withServer();

async function list(query: Record<string, string> = {}): Promise<RemoteLibraryListing> {
  return (await server.ask(`/api/files?${new URLSearchParams(query)}`)).json;
}
const namesOf = ({ files }: RemoteLibraryListing) => files.map(({ name }) => path.parse(name).name).join(' ');

it('sorts, with undated files last either way', async () => {
  // An unknown sort key gives the newest first.
  const orders = {
    nonsense: 'DSC_10 abc DSC_9 zero',
    'date-asc': 'DSC_9 abc DSC_10 zero',
    'name-asc': 'abc DSC_9 DSC_10 zero',
    'name-desc': 'zero DSC_10 DSC_9 abc',
    'size-desc': 'abc DSC_9 DSC_10 zero',
    'size-asc': 'zero DSC_9 DSC_10 abc',
  };
  for (const [sort, names] of Object.entries(orders))
    expect([sort, namesOf(await list({ sort }))]).toEqual([sort, names]);
});

it('filters', async () => {
  const all = 'DSC_10 abc DSC_9 zero';
  // Ratings that cannot exist are ignored, and so are impossible days, except that any given date
  // still keeps undated files out. A last day counts to its end, which lets in abc at 23:59. A
  // pattern must match the whole name, so 'a?c' misses 'abc.jpg', while plain text may match
  // anywhere. 'B' finds the camera stored as 'B ', and rating 0 finds unrated files.
  const filters: [filter: unknown, names: string][] = [
    [[], all],
    [{ ratings: [7, 2.5], dateFrom: '2024-13-45', dateTo: 'soon' }, 'DSC_10 abc DSC_9'],
    [{ fileName: ' dsc ' }, 'DSC_10 DSC_9'],
    [{ fileName: '*.NEF' }, 'DSC_10 DSC_9 zero'],
    [{ fileName: 'a?c.jpg' }, 'abc'],
    [{ fileName: 'a?c' }, ''],
    [{ fileName: 'sc*' }, ''],
    [{ fileName: `${'*?'.repeat(50)}x` }, ''],
    [{ dateTo: '2024-05-02' }, 'abc DSC_9'],
    [{ cameraModels: ['__nodata__', 'B'] }, 'DSC_10 abc zero'],
    [{ codecs: ['JPEG (JPG)'] }, 'abc'],
    [{ ratings: [0], edited: 'unedited' }, 'abc zero'],
    [{ customTagIds: ['none'] }, ''],
  ];
  for (const [filter, names] of filters)
    expect([filter, namesOf(await list({ filters: JSON.stringify(filter) }))]).toEqual([filter, names]);
});

it("narrows each field's choices by the other fields only", async () => {
  const query = new URLSearchParams({ folder: '/photos', filters: '{"cameraModels":["A"],"isos":["1600"]}' });
  expect((await server.ask(`/api/filter-options?${query}`)).json).toMatchObject({
    filteredCount: 1,
    totalCount: 3,
    filterOptions: { cameraModels: ['A'], lenses: ['Wide'], ratings: [4] },
  });
  // DSC_10 fails the camera filter alone, so its camera 'B' is still offered, but its lens 'Tele'
  // is not.
  expect((await list({ filters: '{"cameraModels":["A"]}' })).filterOptions).toMatchObject({
    cameraModels: ['A', 'B'],
    lenses: ['Wide'],
  });
  // Values are ordered as numbers, as text would put '1600' before '200'. The count of files
  // without a value comes last.
  expect((await list()).shotExifCandidates.isos).toEqual([
    { value: '200', count: 1 },
    { value: '1600', count: 1 },
    { value: '__nodata__', count: 2 },
  ]);
  expect(['1/8000', '30', '1/250', 'Bulb', '0.5'].sort(VALUE_ORDERS.exposureTimes).join(' ')).toBe(
    '30 0.5 1/250 1/8000 Bulb',
  );
});

it('lists folders with their counts, and takes only a listed folder', async () => {
  saveFolderLabels({ '/photos': ' Mine ' });
  // The chosen folder narrows the files but not the list of folders. '/photos/a' counts 1 for a
  // still that lies one level deeper, and the unregistered '/old' comes last.
  const listing = await list({ folder: '/photos/a' });
  expect(
    listing.folders.map((each) => [each.path, each.name, each.secondaryName, each.parentPath, each.count]),
  ).toEqual([
    ['__all', 'ALL', null, null, 4],
    ['/photos', 'Mine', 'photos', null, 3],
    ['/photos/a', 'a', null, '/photos', 1],
    ['/photos/a/b', 'b', null, '/photos/a', 1],
    ['/old', 'old', '/old', null, 1],
  ]);
  expect(namesOf(listing)).toBe('abc');
  // '/pho' is the beginning of a listed path but no listed folder, so the whole library is
  // answered.
  expect(await list({ folder: '/pho' })).toMatchObject({ activeFolder: '__all', totalCount: 4 });

  const onWindows = buildRemoteFolders(
    countByDirectory([{ filePath: 'D:\\DCIM\\x.jpg', name: 'x.jpg', folderPath: 'D:\\' }]),
    [],
    {},
  );
  expect(onWindows.map((each) => each.path)).toEqual(['__all', 'D:\\', 'D:\\DCIM']);
});

it('sends a long list whole and compressed, as the library is now', async () => {
  // Listed once before the rating changes, so that an answer from outdated marks would fail below.
  await list();
  setRating(NINE, 2);
  expect(namesOf(await list({ filters: '{"ratings":[2]}' }))).toBe('DSC_9');
  setRating(NINE, 4);
  upsertPersistedFiles(range(100).map((number) => listed(`/photos/<b>"${number}.nef`)));
  const { json, headers } = await server.ask('/api/files?sort=name-desc', {
    headers: { 'accept-encoding': 'gzip, br' },
  });
  // The 100 new stills join the 4 from the setup. The quote in their names shows that the joined
  // text is still valid JSON.
  expect([headers['content-encoding'], json.files.length, json.files.at(-1).name]).toEqual([
    'gzip',
    104,
    '<b>"0.nef',
  ]);
  // Going down by name, zero and DSC_10 come before DSC_9. Marks that are not set are left out of
  // the file altogether.
  expect(json.files[2]).toEqual({
    ...{ id: fileIdOf(NINE), name: 'DSC_9.nef', extension: '.nef', codecType: 'NEF', mediaType: 'still' },
    ...{ mtime: 1, fileSize: 5, orientation: null, preRotated: null, rating: 4 },
  });
});

it('lists the marks of a photo until they are taken back', async () => {
  const marksOfNine = async () =>
    (await list({ filters: '{"fileName":"DSC_9"}' })).files.map((file) =>
      pick(file, ['rating', 'colorLabel', 'customTagIds', 'hasEdit']),
    );
  const tag = getOrganizeDb().prepare('INSERT INTO custom_tag_assignments VALUES (?, ?, ?)');
  // The tags get rising times, and the listing gives the first five by time, not by name.
  [...'gbeadcf'].forEach((tagId, time) => {
    tag.run(NINE, tagId, time);
  });
  setColorLabel(NINE, 2);
  setEditParams(NINE, '{}', null);
  expect(await marksOfNine()).toEqual([
    { rating: 4, colorLabel: 2, customTagIds: [...'gbead'], hasEdit: true },
  ]);

  setRating(NINE, 0);
  setColorLabel(NINE, 0);
  clearCustomTagsFromFiles([NINE]);
  deleteEditParams(NINE);
  // Marks that were taken back leave no keys behind, not even zeros.
  expect(await marksOfNine()).toEqual([{}]);
});

it('fills in from the stored metadata, and corrects the record of a thumbnail that is upright', async () => {
  const thumbPath = path.join(userDataFolder(), 'nine_nefsdkv2_thumb.jpg');
  const upright = sharp({ create: { width: 48, height: 64, channels: 3, background: 'grey' } });
  writeFileSync(thumbPath, await upright.jpeg().toBuffer());
  const afPoint = { x: 1, y: 2, w: 3, h: 4, imgW: '60', imgH: 40 };
  setCachedEntry(seen(NINE, { fileSize: 5, metadata: JSON.stringify({ aperture: 'f/2', afPoint }) }));
  // This row has no aperture or focus point, so both come from the stored metadata, where the
  // width '60' is text. The ISO of the setup is gone with the old row. The picture is landscape
  // and to be turned, but its thumbnail is portrait, so the thumbnail is upright already and the
  // stored 0 is wrong.
  index(NINE, { orientation: 6, preRotated: 0, resolution: '6000x4000', thumbPath, cameraModel: 'A' });

  expect((await server.ask(`/api/file-meta/${fileIdOf(NINE)}`)).json).toMatchObject({
    ...{ rating: 4, colorLabel: 0, customTagIds: [], orientation: 6, preRotated: true },
    exif: { cameraModel: 'A', aperture: 'f/2', iso: null },
    afPoint: { imgW: 60, areaMode: '' },
  });
  expect(getFileIndexEntry(NINE)?.preRotated).toBe(1);

  // The file's pixels are portrait like the thumbnail's, so neither is turned upright yet.
  index(NINE, { orientation: 6, preRotated: 0, resolution: '4000x6000', thumbPath });
  expect((await server.ask(`/api/thumbnail-meta/${fileIdOf(NINE)}`)).json.preRotated).toBe(false);
  expect(getFileIndexEntry(NINE)?.preRotated).toBe(0);
});

it('finds the focus point in the edited picture, unless it was cropped away', async () => {
  // The point lies at 15/60 and 10/40, a quarter along both sides. Orientation 6 turns it to 0.75
  // across and 0.25 down. The right half of the picture begins at 0.5, which puts the point at
  // (0.75 - 0.5) / 0.5 = 0.5 across. The left half ends at 0.5 and leaves it out.
  index(NINE, { orientation: 6, afPoint: JSON.stringify({ x: 15, y: 10, w: 2, h: 2, imgW: 60, imgH: 40 }) });
  const pointWithin = async (x: number) => {
    setEditParams(NINE, '{}', JSON.stringify({ cropRect: { x, y: 0, w: 0.5, h: 1 } }));
    const { afPoint } = (await server.ask(`/api/file-meta/${fileIdOf(NINE)}`)).json;
    // Turns the answer by the orientation as a phone does, and passes on null.
    return afPoint && mapAfPointToDisplayBox(afPoint, 6);
  };
  expect(await pointWithin(0.5)).toMatchObject({ nx: expect.closeTo(0.5), ny: expect.closeTo(0.25) });
  expect(await pointWithin(0)).toBeNull();
});
