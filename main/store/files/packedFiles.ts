import { OWN_COLUMNS, RECORD_VALUES, SHARED_COLUMNS } from '../../../common/library/fileIndex.ts';
import type { FileColumns, PackedColumns, Traits } from '../../../common/library/packedManifest.ts';
import { library } from '../connection.ts';
import { recordValue } from '../schema.ts';

type Column = keyof FileColumns;

/** Some of the listed files. */
export interface PackedFiles {
  columns: PackedColumns;
  /** The folders that hold the files, each with its separator at the end. */
  directories: string[];
  traits: Traits[];
  /** Files whose index rows lack what a window shows first: the thumbnail, the codec or the resolution. */
  incomplete: string[];
  /** Clips whose scrub strip is stored. */
  withStrip: string[];
}

/** How many files a part has. It is few enough that a window has little to parse when it looks at one file. */
const FILES_IN_PART = 2000;

const columns: [Column, sql: string][] = [
  ['directory', 'index_of_directory(substr(filePath, 1, length(filePath) - length(fileName)))'],
  [
    'traits',
    `index_of_traits(json_array(extension, codecType, ifnull(nullif(mediaType, ''), 'movie'), ${SHARED_COLUMNS}))`,
  ],
  ['fileName', 'fileName'],
  ['fileSize', 'fileSize'],
  ['mtime', 'mtime'],
  [
    'thumbnail',
    'iif(instr(thumbPath, @thumbnails) = 1, substr(thumbPath, length(@thumbnails) + 1), thumbPath)',
  ],
  ...RECORD_VALUES.map((name): [Column, string] => [
    name,
    `CAST((SELECT ${recordValue(name)} FROM cache INDEXED BY idx_cache_${name}
      WHERE cache.filePath = listed.filePath AND ${recordValue(name)} IS NOT NULL) AS TEXT)`,
  ]),
];

const nextFiles = `
  SELECT max(position) AS last,
    ${columns.map(([name, sql]) => `CAST(json_group_array(${sql}) AS BLOB) AS ${name}`)},
    ${OWN_COLUMNS.map((name) => `CAST(iif(count(${name}), json_group_array(${name}), 'null') AS BLOB) AS ${name}`)},
    json_group_array(filePath) FILTER (WHERE
      ifnull(thumbPath, '') = '' OR ifnull(codec, '') = '' OR ifnull(resolution, '') = '') AS incomplete,
    json_group_array(filePath) FILTER (WHERE
      mediaType = 'movie' AND (SELECT scrubReady FROM cache WHERE cache.filePath = listed.filePath)) AS withStrip
  FROM (
    SELECT rowid AS position, * FROM files
    WHERE rowid > @after ORDER BY rowid LIMIT ${FILES_IN_PART}
  ) AS listed LEFT JOIN file_index USING (filePath)`;

export function getListedPaths(): string[] {
  return library().prepare<[], string>('SELECT filePath FROM files').pluck().all();
}

/**
 * All listed files, part by part. The database writes the JSON itself, in half the time that records take.
 */
export function* readPackedFiles(thumbnailFolder: string): Generator<PackedFiles> {
  const db = library();
  const directories = createInterner();
  const traits = createInterner();
  db.function('index_of_directory', directories.indexOf);
  db.function('index_of_traits', traits.indexOf);

  type Row = PackedColumns & { last: number | null; incomplete: string; withStrip: string };
  const next = db.prepare<[{ after: number; thumbnails: string }], Row>(nextFiles);
  for (let after = 0; ; ) {
    const row = next.get({ after, thumbnails: thumbnailFolder });
    if (!row?.last) return;
    const { last, incomplete, withStrip, ...columns } = row;
    after = last;
    yield {
      columns,
      directories: directories.take(),
      traits: traits.take().map(traitsOf),
      incomplete: JSON.parse(incomplete),
      withStrip: JSON.parse(withStrip),
    };
  }
}

/** The query encodes traits as a JSON array without keys, since it makes that text for each of 100,000 files. */
function traitsOf(json: string): Traits {
  const [extension, codecType, mediaType, ...values] = JSON.parse(json);
  const shared = Object.fromEntries(SHARED_COLUMNS.map((name, position) => [name, values[position]]));
  const index = shared.metadataReady === null ? null : (shared as Traits['index']);
  return { file: { extension, codecType, mediaType }, index };
}

/** Numbers distinct texts in order of first appearance. `take` returns them and starts again at 0. */
function createInterner() {
  const indexes = new Map<string, number>();
  return {
    indexOf(text: string): number {
      const position = indexes.get(text) ?? indexes.size;
      if (position === indexes.size) indexes.set(text, position);
      return position;
    },
    take(): string[] {
      const texts = [...indexes.keys()];
      indexes.clear();
      return texts;
    },
  };
}
