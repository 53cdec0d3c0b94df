/*
 * Opens real library files in a temporary user-data folder and checks what the migrations make of
 * them. A test typically brings a library into an earlier or damaged state, through a connection
 * of its own or through the open library, and then opens it again, since opening is what runs the
 * migrations. Closing and opening therefore plays a restart of the program. Results are read with
 * plain SQL, and layouts are compared with that of an empty database migrated in memory.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import Database from 'better-sqlite3';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { READER_VERSIONS } from '../../../common/metadata/fileMetadata.ts';
import { readOutdatedFiles, setCachedEntry, upsertPersistedFiles } from '../files/index.ts';
import { addPersistedFolder } from '../folders/index.ts';
import { getAllRatings, setRating } from '../marks/index.ts';
import { closeLibrary, getCachePath, getDbPath, openLibrary } from '../open.ts';
import { listed } from '../testing/exampleRecords.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { getOrganizeDb } from '../upkeep.ts';
import { migrate } from './index.ts';

withTemporaryUserData();
beforeEach(() => {
  // Migrations report their progress on the console, which would clutter the test output.
  vi.spyOn(console, 'log').mockReturnValue();
});

/**
 * The keys of `cases` and the `earlier` values of `rebuilds` are the names of these SQL files
 * without their extension.
 */
const layouts = path.join(import.meta.dirname, 'earlierLayouts');
const layout = (name: string) => readFileSync(path.join(layouts, `${name}.sql`), 'utf8');

/** Writes to the library file as another program would. */
function elsewhere(sql: string): void {
  // This connection is closed again before the library is opened, so the two don't compete for the
  // file.
  const db = new Database(getDbPath());
  db.exec(sql);
  db.close();
}

/**
 * Rows come as arrays in column order, so expected values are matched by position. The default
 * connection is looked up at each call, which matters because tests close and reopen the library.
 */
const rows = (sql: string, db = getOrganizeDb()) => db.prepare(sql).raw().all();

/**
 * Columns are sorted by name because ALTER TABLE puts a new one last, while a new table may have
 * it elsewhere. Indexes and triggers are compared by name and table only, so a difference in their
 * SQL goes unnoticed here.
 */
function schemaOf(db: Database.Database) {
  return {
    columns: rows(
      `SELECT s.name, c.name, c.type, c.dflt_value FROM sqlite_master s, pragma_table_info(s.name) c
       WHERE s.type = 'table' ORDER BY s.name, c.name`,
      db,
    ),
    others: rows("SELECT type, name, tbl_name FROM sqlite_master WHERE type <> 'table' ORDER BY name", db),
  };
}

/**
 * Built once, when the module loads, and only read afterwards.
 */
const today = new Database(':memory:');
migrate(today, { writtenByOthers: false });

/**
 * Takes in the schema and all rows. The rowid is included because a row that was deleted and
 * inserted again can get another one although its values are the same. A table without rowid would
 * make this query fail.
 */
function everything() {
  const tables = rows("SELECT name FROM sqlite_master WHERE type = 'table'").flat();
  return [
    rows('SELECT * FROM sqlite_master'),
    ...tables.map((table) => rows(`SELECT rowid, * FROM ${table}`)),
  ];
}

it('makes a new library', () => {
  // A leftover file in the cache folder, which opening the library is expected to remove.
  writeFileSync(path.join(getCachePath(), 'cache.json'), 'anything');
  openLibrary();
  // Names that begin with "sqlite_" are left out, as SQLite gives them to its own objects, such as
  // the automatic indexes of primary keys.
  const count = (type: string) =>
    rows(`SELECT COUNT(*) FROM sqlite_master WHERE type = '${type}' AND name NOT LIKE 'sqlite_%'`).flat()[0];
  // A new table counts here, and so does a new value of `RECORD_VALUES`, which has an index.
  expect([count('table'), count('index'), count('trigger')]).toEqual([27, 15, 10]);
  expect(readdirSync(getCachePath())).toEqual(expect.arrayContaining(['thumbnails', 'edited-previews']));
  expect(readdirSync(getCachePath())).not.toContain('cache.json');
});

/**
 * Each key names an earlier layout, and each pair holds a query and its rows after opening. In the
 * first case "/a.nef" keeps the values of its version with the latest mtime, 200.5, but 90 is the
 * largest accessedAt of all its versions. A stack item stays even when its stack has no row, as
 * "missing" shows. Folders are numbered by when they were added, not by where their rows lie,
 * hence 2, 0, 1.
 */
const cases: Record<string, [sql: string, expected: unknown[][]][]> = {
  cacheKeyedByHash: [
    [
      'SELECT * FROM cache ORDER BY filePath',
      [
        ['/a.nef', 'new', 20, 200.5, '/t/new.jpg', '{"afPoint":null}', 2, 90, null, 0],
        ['/b.nef', 'other', 30, 300, null, null, 3, 60, null, 0],
      ],
    ],
  ],
  filesKeyedByHash: [
    [
      'SELECT * FROM files',
      [['/r/a.mov', 'new', 'a.mov', 20, 200, '.mov', 'MOV', '/r', 'movie', 0, 0, null]],
    ],
  ],
  stacksCalledGroups: [
    [
      'SELECT * FROM media_stacks',
      [
        ['z', '/a.nef', 1, 2],
        ['b', null, 3, 4],
      ],
    ],
    [
      'SELECT * FROM media_stack_items',
      [
        ['z', '/a.nef', 0, 5],
        ['missing', '/c.nef', 0, 7],
      ],
    ],
    ['SELECT * FROM media_auto_stack_overrides', [['burst', '/a.nef', 1, 8]]],
  ],
  reviewsWithoutVariant: [
    [
      'SELECT * FROM photo_review',
      [
        ['/a.nef', 'original', 'h1', '{}', '# A', 'fine', '/t1', '/c1', 1],
        ['/b.nef', 'original', 'h2', '{}', '# B', 'soft', '/t2', '/c2', 2],
      ],
    ],
  ],
  foldersAndRatingsOfTheFirstVersion: [
    [
      'SELECT folderPath, sortOrder FROM folders',
      [
        ['/last', 2],
        ['/first', 0],
        ['/middle', 1],
      ],
    ],
    ['SELECT * FROM ratings', [['/first/a.nef', 5, 1, 1]]],
  ],
  fileIndexWithOtherColumns: [
    [
      'SELECT filePath, creationTime, overriddenCreationTime, updatedAt, thumbReady FROM file_index',
      [['/b.nef', null, '2021-05-01 10:00:00', 7, 0]],
    ],
  ],
  recordsOfOlderVersions: [
    [
      'SELECT filePath, metadata FROM cache',
      [
        ['/partial.nef', null],
        ['/unprobed.nef', '{"codec":"NEF","iso":"1e2","afPoint":null}'],
        ['/probed.nef', '{"afPoint":{"x":1},  "codec":"NEF"}'],
        ['/damaged.nef', '{"codec":'],
      ],
    ],
  ],
};

describe('brings an earlier layout up to date, once', () => {
  it.each(Object.entries(cases))('%s', (name, expected) => {
    elsewhere(layout(name));
    openLibrary();
    for (const [sql, found] of expected) expect(rows(sql)).toEqual(found);
    expect(schemaOf(getOrganizeDb())).toEqual(schemaOf(today));

    // The first opening has done all the work by now. The second must leave every row and the
    // schema as they are.
    const before = everything();
    closeLibrary();
    // Changes the file but leaves no table behind, so the next opening meets a library that
    // another program has written to.
    elsewhere('CREATE TABLE passing (a); DROP TABLE passing');
    openLibrary();
    expect(everything()).toEqual(before);
  });
});

// The interrupted rebuild filled a table named "..._new", dropped the old one and renamed the new
// one. `filled` is the state after the copying. For the cache, SQLite takes the columns beside
// MAX(mtime) from the row with that maximum, so the latest version of each file is copied.
describe('finishes what an older version was cut off in', () => {
  const rebuilds = {
    cache: {
      earlier: 'cacheKeyedByHash',
      filled: `CREATE TABLE cache_new (filePath TEXT PRIMARY KEY, hash TEXT NOT NULL, fileSize INTEGER NOT NULL,
          mtime REAL NOT NULL, thumbPath TEXT, metadata TEXT, createdAt INTEGER NOT NULL, accessedAt INTEGER NOT NULL);
        INSERT INTO cache_new SELECT filePath, hash, fileSize, MAX(mtime), thumbPath, metadata, createdAt, accessedAt
        FROM cache GROUP BY filePath`,
    },
    files: {
      earlier: 'filesKeyedByHash',
      filled: "CREATE TABLE files_new AS SELECT *, 0 AS synced FROM files WHERE hash = 'new'",
    },
    photo_review: {
      earlier: 'reviewsWithoutVariant',
      filled: "CREATE TABLE photo_review_new AS SELECT *, 'original' AS variant FROM photo_review",
    },
  };
  // In the first case only the old table has the rows, in the second both have them, and in the
  // third only the new one. Recovery must therefore look at what is there before it drops either.
  const cuts: [when: string, then: (table: string) => string][] = [
    ['before the rows were copied', (table) => `DELETE FROM ${table}_new`],
    ['before the old table was dropped', () => ''],
    ['before the new table was renamed', (table) => `DROP TABLE ${table}`],
  ];
  // Crosses three tables with three cuts, which makes nine tests.
  const all = Object.entries(rebuilds).flatMap(([table, rebuild]) =>
    cuts.map(([when, then]) => ({ table, when, ...rebuild, cut: then(table) })),
  );
  it.each(all)('$table, $when', ({ table, earlier, filled, cut }) => {
    elsewhere(`${layout(earlier)}; ${filled}; ${cut}`);
    openLibrary();
    const paths = { cache: ['/a.nef', '/b.nef'], files: ['/r/a.mov'], photo_review: ['/a.nef', '/b.nef'] }[
      table
    ];
    expect(rows(`SELECT filePath FROM ${table} ORDER BY filePath`).flat()).toEqual(paths);
    expect(schemaOf(getOrganizeDb())).toEqual(schemaOf(today));
  });
});

describe('what belongs to a file follows its cache row', () => {
  // These tables lose their rows with the cache row and follow it to a new path.
  const marked = ['file_index', 'file_time_override', 'custom_tag_assignments', 'media_stack_items'];
  beforeEach(() => {
    openLibrary();
    getOrganizeDb().exec(`
      INSERT INTO cache (filePath, hash, fileSize, mtime, createdAt, accessedAt) VALUES ('/a', 'h', 1, 1, 1, 1);
      INSERT INTO file_index (filePath, updatedAt) VALUES ('/a', 1), ('/b', 1);
      INSERT INTO file_time_override VALUES ('/a', '2020', 1, 'manual'), ('/b', '2020', 1, 'manual');
      INSERT INTO edit_variants VALUES ('v1', '/a', 'Edit 1', NULL, 'violet', 0, 1, 1), ('v2', '/b', '', NULL, '', 0, 1, 1);
      INSERT INTO custom_tag_assignments VALUES ('/a', 't', 1), ('/b', 't', 1), ('kivoma-variant://v1', 't', 1);
      INSERT INTO media_stacks VALUES ('s', '/a', 1, 1);
      INSERT INTO media_stack_items VALUES ('s', '/a', 0, 1), ('s', '/b', 1, 1);
      INSERT INTO media_auto_stack_overrides VALUES ('k', '/a', 0, 1);
      INSERT INTO edit_params VALUES ('/a', '{}', NULL, 1), ('kivoma-variant://v1', '{}', NULL, 1);
      INSERT INTO ratings VALUES ('/a', 5, 1, 1), ('kivoma-variant://v1', 4, 1, 1), ('kivoma-variant://v2', 3, 1, 1);
      INSERT INTO color_labels VALUES ('/a', 5, 1, 1), ('kivoma-variant://v1', 4, 1, 1)`);
  });
  const paths = (table: string) => rows(`SELECT filePath FROM ${table} ORDER BY filePath`).flat();

  it('when the row is deleted', () => {
    getOrganizeDb().exec("DELETE FROM cache WHERE filePath = '/a'");
    // The table's name is part of the compared value, so that a failure tells which table it was.
    for (const table of marked) expect([table, paths(table)]).toEqual([table, ['/b']]);
    for (const table of ['edit_params', 'color_labels'])
      expect([table, paths(table)]).toEqual([table, ['/a']]);
    // The file's own rating, edits and color label outlive its cache row, while those of its
    // variant "v1" go together with the variant.
    expect(paths('ratings')).toEqual(['/a', 'kivoma-variant://v2']);
    expect(rows('SELECT variantId FROM edit_variants')).toEqual([['v2']]);
  });

  it('when its path changes', () => {
    getOrganizeDb().exec("UPDATE cache SET filePath = '/moved' WHERE filePath = '/a'");
    // Other rows are allowed, since custom_tag_assignments also holds the path of the variant.
    for (const table of marked)
      expect([table, paths(table)]).toEqual([table, expect.arrayContaining(['/b', '/moved'])]);
    expect(rows('SELECT originalFilePath FROM edit_variants ORDER BY variantId')).toEqual([
      ['/moved'],
      ['/b'],
    ]);
    expect(rows('SELECT topFilePath FROM media_stacks')).toEqual([['/moved']]);
    expect(rows('SELECT topFilePath FROM media_auto_stack_overrides')).toEqual([['/moved']]);
    // Ratings are not moved along with the cache row.
    expect(paths('ratings')).toContain('/a');
  });
});

it('mends records that another version wrote since the last run', () => {
  openLibrary();
  closeLibrary();
  // The cache row is given without column names, so it needs one value for each column in today's
  // order. Its pixelsUpright is NULL, and its file counts as read.
  elsewhere(`
    INSERT INTO cache VALUES ('/a', 'h', 1, 1, NULL, '{"preRotated":false}', 1, 1, NULL, 0);
    INSERT INTO file_index (filePath, preRotated, metadataReady, updatedAt) VALUES ('/a', 1, 1, 1)`);
  openLibrary();
  // The record is dropped, pixelsUpright is filled in, and metadataReady falls back to 0, so the
  // file will be read again.
  expect(
    rows('SELECT metadata, pixelsUpright, metadataReady FROM cache JOIN file_index USING (filePath)'),
  ).toEqual([[null, 1, 0]]);
});

it('finds the thumbnails when the user-data folder is at another path', () => {
  openLibrary();
  const version = { hash: 'h', fileSize: 1, mtime: 1, metadata: null };
  const old = path.join(path.sep, 'Users', 'old', 'cache', 'thumbnails', 'h_thumb.jpg');
  setCachedEntry({ ...version, filePath: '/a', thumbPath: old });
  closeLibrary();
  // Makes the library believe that it was last used under "/Users/old/", the folder in which the
  // stored thumbnail path lies.
  elsewhere("UPDATE settings SET value = '/Users/old/' WHERE key = 'userDataFolder'");
  openLibrary();
  const here = path.join(getCachePath(), 'thumbnails', 'h_thumb.jpg');
  // The path is stored in two tables, and both must be changed.
  expect(
    rows('SELECT cache.thumbPath, file_index.thumbPath FROM cache JOIN file_index USING (filePath)'),
  ).toEqual([[here, here]]);
});

it('has files of an earlier reader read again, once', () => {
  openLibrary();
  const root = path.normalize('/r');
  const [photo = '', clip = '', current = ''] = ['old.nef', 'old.mov', 'new.nef'].map((name) =>
    path.join(root, name),
  );
  addPersistedFolder(root);
  upsertPersistedFiles([photo, current].map((each) => listed(each, { folderPath: root })));
  upsertPersistedFiles([listed(clip, { folderPath: root, mediaType: 'movie' })]);
  // JSON.stringify leaves out an undefined readerVersion. The migration then reads NULL, which
  // differs from any version, so the record counts as outdated.
  const store = (filePath: string, readerVersion?: number) => {
    const metadata = JSON.stringify({ codec: 'NEF', afPoint: null, readerVersion });
    setCachedEntry({ filePath, hash: 'h', fileSize: 1, mtime: 1, thumbPath: null, metadata });
  };
  const outdatedAtNextStart = () => {
    closeLibrary();
    openLibrary();
    return [...readOutdatedFiles(root)].flat();
  };
  store(photo);
  store(clip);
  store(current, READER_VERSIONS.still);
  // Without the noted reader version, the next opening compares all records again instead of
  // returning early.
  getOrganizeDb().exec('DELETE FROM settings');
  expect(outdatedAtNextStart()).toEqual([clip, photo]);
  store(photo, READER_VERSIONS.still);
  store(clip, READER_VERSIONS.movie);
  // The comparison runs once more, but now each record has the version for its media type, so
  // nothing is marked.
  getOrganizeDb().exec('DELETE FROM settings');
  expect(outdatedAtNextStart()).toEqual([]);
});

it('unlists files that lie in no root any more, and keeps what the user made of them', () => {
  openLibrary();
  addPersistedFolder('/r/a');
  // "/r/ab" begins with the text "/r/a" but doesn't lie in that folder. Both files are listed
  // under "/r", which is no root, so each is judged by its own path.
  upsertPersistedFiles(['/r/a/held.nef', '/r/ab/left.nef'].map((path) => listed(path, { folderPath: '/r' })));
  setRating('/r/ab/left.nef', 3);
  closeLibrary();
  openLibrary();
  expect(rows('SELECT filePath FROM files')).toEqual([['/r/a/held.nef']]);
  expect(getAllRatings()).toEqual({ '/r/ab/left.nef': 3 });
});

it('unlists files that a RAW file hides, once, except for those whose marks it is still to get', () => {
  openLibrary();
  addPersistedFolder('/r');
  const paths = ['/r/1.nef', '/r/1.jpg', '/r/2.nef', '/r/2.jpg', '/r/3.jpg'];
  upsertPersistedFiles(paths.map((path) => listed(path, { folderPath: '/r' })));
  setRating('/r/2.jpg', 3);
  const atNextStart = () => {
    closeLibrary();
    openLibrary();
    return rows('SELECT filePath FROM files ORDER BY filePath').flat();
  };
  // The first opening already noted the change in the settings, so the hidden JPEGs stay listed
  // here.
  expect(atNextStart()).toEqual(paths.toSorted());
  getOrganizeDb().exec("DELETE FROM settings WHERE key = 'sidecarsAreUnlisted'");
  // With the note gone, the change runs again. "/r/1.jpg" goes, "/r/2.jpg" stays for its rating,
  // and "/r/3.jpg" has no RAW file beside it.
  expect(atNextStart()).toEqual(['/r/1.nef', '/r/2.jpg', '/r/2.nef', '/r/3.jpg']);
});

// The two ways to leave the library differ in who writes the wrong name and whether settings
// remain. The array's elements are evaluated in order, so the library is closed before the other
// program writes, but after the statements in the second case.
it.each([
  ['another program', (misname: string) => [closeLibrary(), elsewhere(misname)]],
  [
    'an earlier version that closed it in order',
    (misname: string) => [getOrganizeDb().exec(`${misname}; DELETE FROM settings`), closeLibrary()],
  ],
])('names moved files by their path, and gives them their marks, in a library of %s', (_whose, leave) => {
  openLibrary();
  addPersistedFolder('/r');
  upsertPersistedFiles(
    ['/r/DSC_1.jpg', '/r/05/DSC_1_2.jpg'].map((path) => listed(path, { folderPath: '/r' })),
  );
  setRating('/r/DSC_1.jpg', 1);
  setRating('/r/05/DSC_1_2.jpg', 2);
  // This is the wrong path a window would have made. Cutting the 9 characters of "DSC_1.jpg" off
  // "/r/05/DSC_1_2.jpg" leaves "/r/05/DS", and the old name is appended to that.
  setRating('/r/05/DSDSC_1.jpg', 3);
  leave("UPDATE files SET fileName = 'DSC_1.jpg'");
  openLibrary();
  expect(rows('SELECT filePath, fileName FROM files')).toEqual([
    ['/r/DSC_1.jpg', 'DSC_1.jpg'],
    ['/r/05/DSC_1_2.jpg', 'DSC_1_2.jpg'],
  ]);
  // The rating 3 from the wrong path replaces the 2. The first file's name matched its path all
  // along, so its rating stays.
  expect(getAllRatings()).toEqual({ '/r/DSC_1.jpg': 1, '/r/05/DSC_1_2.jpg': 3 });
});
