import path from 'node:path';
import { beforeEach, describe, expect, it } from 'vitest';
import { library } from '../connection.ts';
import { getMissingFiles, moveKeptRecords } from '../files/index.ts';
import { getAllMediaAutoStackOverrides, setMediaAutoStackIgnored } from '../marks/index.ts';
import { openLibrary } from '../open.ts';
import { getSetting, setSetting } from '../settings.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { getFileLuts, moveFolder, updateFolderPath, upsertManagedFolder } from './index.ts';

withTemporaryUserData();
beforeEach(openLibrary);

/** Records that stay under the path that they were made for. */
const STAYING = ['clip_analysis', 'deleted_file_infos', 'organize_dest_hash'];

type Row = Record<string, unknown>;
const isPath = (column: string) => /Path$/.test(column) && !/^(thumb|source|trash|critique)/.test(column);

const tables = () =>
  library().prepare<[], string>("SELECT name FROM sqlite_schema WHERE type = 'table'").pluck().all();

/** A record of the file in every table that names files, whatever tables there are. */
function store(filePath: string, root: string, mark: string, into = tables()): void {
  for (const table of into) {
    const columns = library().pragma(`table_info(${table})`) as { name: string; type: string }[];
    if (!columns.some(({ name }) => isPath(name)) || /folders$/.test(table)) continue;
    const row = columns.map(({ name, type }) => {
      if (name === 'folderPath') return root;
      if (name === 'metadata') return JSON.stringify({ codec: mark, filePath });
      if (isPath(name)) return filePath;
      return type === 'TEXT' ? mark : mark.length;
    });
    library()
      .prepare(`INSERT INTO ${table} VALUES (${row.map(() => '?')})`)
      .run(row);
  }
}

const allRecords = () =>
  Object.fromEntries(
    tables().map((table) => [table, library().prepare<[], Row>(`SELECT * FROM ${table}`).all()]),
  );

/**
 * The records that are to follow a file. Its path is replaced, so that they can be compared before and after the move.
 */
function recordsOf(filePath: string): Record<string, Row[]> {
  const { folders, files, managed_folders, settings, sqlite_sequence, ...records } = JSON.parse(
    JSON.stringify(allRecords()).replaceAll(filePath, 'THE FILE'),
  );
  for (const table of STAYING) delete records[table];
  return records;
}

/** The records that have made way for those of another file. Their photo may still be found. */
const isAside = (row: Row) => JSON.stringify(row).includes(`${path.sep}missing${path.sep}`);
const withoutAside = (records: Record<string, Row[]>) =>
  Object.fromEntries(
    Object.entries(records).map(([table, rows]) => [table, rows.filter((row) => !isAside(row))]),
  );
const ratingsAside = () => allRecords().ratings?.filter(isAside);

const schema = () => library().prepare('SELECT type, name, sql FROM sqlite_schema ORDER BY name').all();

function addRoot(folderPath: string): void {
  library().prepare('INSERT INTO folders (folderPath, addedAt) VALUES (?, 1)').run(folderPath);
}

describe.each([
  ['folder', () => moveFolder('/Card_1/DCIM', '/Card/DCIM', '/Card')],
  ['root', () => updateFolderPath('/Card_1', '/Card')],
])('moving a %s', (_what, move) => {
  beforeEach(() => {
    addRoot('/Card_1');
    store('/Card_1/DCIM/a.nef', '/Card_1', 'mine');
  });

  it('takes every record of its files along', async () => {
    store('/Cardx1/DCIM/a.nef', '/Cardx1', 'other');
    const before = recordsOf('/Card_1/DCIM/a.nef');
    const schemaBefore = schema();
    expect(await move()).toMatchObject({ count: 1, edited: [{ newPath: '/Card/DCIM/a.nef', hash: 'mine' }] });
    expect(recordsOf('/Card/DCIM/a.nef')).toEqual(before);
    expect(schema()).toEqual(schemaBefore);
    expect(library().prepare('SELECT filePath, folderPath FROM files').all()).toEqual([
      { filePath: '/Card/DCIM/a.nef', folderPath: '/Card' },
      { filePath: '/Cardx1/DCIM/a.nef', folderPath: '/Cardx1' },
    ]);
  });

  it('puts them in the place of what is kept there for a missing photo, which steps aside', async () => {
    const before = recordsOf('/Card_1/DCIM/a.nef');
    store('/Card/DCIM/a.nef', '/Card', 'leftover');
    // The file at the new path is not listed. Stacks and trashed photos of its path would stay, being no records of it.
    for (const table of ['files', 'media_stacks', 'media_auto_stack_overrides', 'trash_entries'])
      library().exec(`DELETE FROM ${table} WHERE rowid = (SELECT max(rowid) FROM ${table})`);
    expect((await move())?.count).toBe(1);
    expect(withoutAside(recordsOf('/Card/DCIM/a.nef'))).toEqual(before);
    expect(ratingsAside()).toMatchObject([{ rating: 'leftover'.length }]);
  });

  it('leaves no marks of a missing photo to one that has none', async () => {
    library().exec(
      'DELETE FROM ratings; DELETE FROM edit_params; DELETE FROM edit_variants; DELETE FROM cache',
    );
    const before = recordsOf('/Card_1/DCIM/a.nef');
    store('/Card/DCIM/a.nef', '/Card', 'leftover');
    for (const table of ['files', 'media_stacks', 'media_auto_stack_overrides', 'trash_entries'])
      library().exec(`DELETE FROM ${table} WHERE rowid = (SELECT max(rowid) FROM ${table})`);
    await move();
    expect(withoutAside(recordsOf('/Card/DCIM/a.nef'))).toEqual(before);
  });

  it('moves nothing when one of them would meet a listed file', async () => {
    store('/Card/DCIM/a.nef', '/Card', 'other');
    const before = allRecords();
    expect(await move()).toBeNull();
    expect(allRecords()).toEqual(before);
  });

  it('takes LUTs along, and leaves a damaged setting alone', async () => {
    setSetting(
      'fileLuts',
      JSON.stringify({ '/Card/DCIM/a.nef': 'old', '/Card_1/DCIM/a.nef': 'lut', '/b': 'b' }),
    );
    setSetting('fileLutTimestamps', '{"/Card_1/DCIM');
    await move();
    expect(JSON.parse(getSetting('fileLuts') ?? '')).toEqual({ '/b': 'b', '/Card/DCIM/a.nef': 'lut' });
    expect(getSetting('fileLutTimestamps')).toBe('{"/Card_1/DCIM');
  });

  it('leaves the LUT of a missing photo to that one, which steps aside', async () => {
    store('/Card/DCIM/a.nef', '/Card', 'missing', ['missing_files']);
    setSetting('fileLuts', JSON.stringify({ '/Card/DCIM/a.nef': 'lut' }));
    await move();
    expect(Object.entries(getFileLuts())).toEqual([[expect.stringContaining('missing'), 'lut']]);
    expect(getMissingFiles(Object.keys(getFileLuts()))).toHaveLength(1);
  });

  it('takes along what the user has chosen for stacks that form by themselves', async () => {
    const keysIn = (folder: string) => [
      `edit-variant|${folder}/a.nef`,
      `nikon-z-burst|${folder}|NIKON Z 8|7|5715919`,
    ];
    for (const key of [...keysIn('/Card_1/DCIM'), ...keysIn('/Cardx1/DCIM')])
      setMediaAutoStackIgnored(key, true);
    await move();
    expect(getAllMediaAutoStackOverrides().map(({ autoStackKey }) => autoStackKey)).toEqual(
      expect.arrayContaining([...keysIn('/Card/DCIM'), ...keysIn('/Cardx1/DCIM')]),
    );
  });
});

it.each([
  'ratings',
  'photo_review',
  'gpx_assignments',
  'file_time_override',
  'media_stack_items',
  'edit_variants',
])('takes along the %s of an unlisted photo that has nothing else', (table) => {
  const [from, to] = [path.normalize('/Card_1/DCIM'), path.normalize('/Card/DCIM')];
  store(path.join(from, 'a.nef'), from, 'mine', [table]);
  moveKeptRecords(from, to);
  expect(Object.values(allRecords()[table]?.[0] ?? {})).toContain(path.join(to, 'a.nef'));
});

it('gives a single file its new name, and leaves to its old path the photo that went to the trash from there', () => {
  addRoot('/Photos');
  store('/Photos/inbox/1.nef', '/Photos', 'mine');
  const trashed = allRecords().trash_entries;
  moveFolder('/Photos/inbox/1.nef', '/Photos/2024/05/1_2.nef', '/Photos');
  expect(allRecords().files).toMatchObject([{ filePath: '/Photos/2024/05/1_2.nef', fileName: '1_2.nef' }]);
  expect(allRecords().trash_entries).toEqual(trashed);
});

it('takes along what is kept for photos that are gone, when a card is mounted elsewhere', async () => {
  for (const root of ['/Card', '/Card/Inner']) addRoot(root);
  for (const photo of ['/Card/gone.nef', '/Card/Inner/gone.nef']) store(photo, '/Card', 'mine', ['ratings']);
  await updateFolderPath('/Card', '/Card 1');
  expect(allRecords().ratings).toMatchObject([
    { filePath: '/Card 1/gone.nef' },
    { filePath: '/Card/Inner/gone.nef' },
  ]);
});

it('moves no root to the path of another', async () => {
  addRoot('/Card 1');
  addRoot('/Card');
  expect(await updateFolderPath('/Card 1', '/Card')).toBeNull();
  expect(await updateFolderPath('/gone', '/elsewhere')).toBeNull();
});

it.each([
  ['D:\\', 'E:\\', 'D:\\DCIM\\a.nef', 'E:\\DCIM\\a.nef'],
  ['\\\\nas\\media', 'Z:\\', '\\\\nas\\media\\a.nef', 'Z:\\a.nef'],
])('moves what lies in %s to %s', async (oldPath, newPath, file, moved) => {
  addRoot(oldPath);
  store(file, oldPath, 'mine');
  upsertManagedFolder('id', oldPath);
  await updateFolderPath(oldPath, newPath);
  expect(library().prepare('SELECT filePath, folderPath FROM files').all()).toEqual([
    { filePath: moved, folderPath: newPath },
  ]);
  expect(library().prepare('SELECT folderPath FROM managed_folders').pluck().get()).toBe(newPath);
});
