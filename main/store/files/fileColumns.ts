import {
  type FileColumns,
  OWN_VALUES,
  type PackedManifest,
  SHARED_VALUES,
  type Traits,
} from '../../../common/packedManifest.ts';
import { library } from '../connection.ts';

type Column = keyof FileColumns;

export interface ListedFiles {
  columns: PackedManifest['columns'];
  /** The folders that hold the files, each with its separator at the end. */
  directories: string[];
  traits: Traits[];
  /** Files whose index rows lack what a window shows first: the thumbnail, the codec or the resolution. */
  incomplete: string[];
}

const columns: [Column, sql: string][] = [
  ['directory', 'place_of_directory(substr(files.filePath, 1, length(files.filePath) - length(fileName)))'],
  [
    'traits',
    `place_of_traits(json_array(extension, codecType, ifnull(nullif(mediaType, ''), 'movie'), ${SHARED_VALUES}))`,
  ],
  ['fileName', 'fileName'],
  ['fileSize', 'fileSize'],
  ['mtime', 'mtime'],
  [
    'thumbnail',
    'iif(instr(thumbPath, @thumbnails) = 1, substr(thumbPath, length(@thumbnails) + 1), thumbPath)',
  ],
  ...OWN_VALUES.map((name): [Column, string] => [name, name]),
];

const everyFile = `
  SELECT ${columns.map(([name, sql]) => `CAST(json_group_array(${sql}) AS BLOB) AS ${name}`)},
    json_group_array(files.filePath) FILTER (WHERE
      ifnull(thumbPath, '') = '' OR ifnull(codec, '') = '' OR ifnull(resolution, '') = '') AS incomplete
  FROM files LEFT JOIN file_index USING (filePath)
  WHERE files.filePath NOT IN (SELECT value FROM json_each(@hidden))`;

export function getListedPaths(): string[] {
  return library().prepare<[], string>('SELECT filePath FROM files').pluck().all();
}

/** All listed files but the hidden ones. The database writes the JSON itself, in half the time that records take. */
export function readFileColumns(hidden: string[], thumbnailFolder: string): ListedFiles {
  const db = library();
  const directories = numbered();
  const traits = numbered();
  db.function('place_of_directory', directories.placeOf);
  db.function('place_of_traits', traits.placeOf);

  type Row = ListedFiles['columns'] & { incomplete: string };
  const row = db
    .prepare<[{ hidden: string; thumbnails: string }], Row>(everyFile)
    .get({ hidden: JSON.stringify(hidden), thumbnails: thumbnailFolder });
  if (!row) throw new Error('The library could not be read');
  const { incomplete, ...columns } = row;
  return {
    columns,
    directories: directories.texts(),
    traits: traits.texts().map(traitsOf),
    incomplete: JSON.parse(incomplete),
  };
}

/** From the list that stands for them while files are read: a text for each of 100,000 files had better be short. */
function traitsOf(json: string): Traits {
  const [extension, codecType, mediaType, ...values] = JSON.parse(json);
  const shared = Object.fromEntries(SHARED_VALUES.map((name, place) => [name, values[place]]));
  const index = shared.metadataReady === null ? null : (shared as Traits['index']);
  return { file: { extension, codecType, mediaType }, index };
}

/** Gives each text a place in the order in which they first come. */
function numbered() {
  const places = new Map<string, number>();
  const placeOf = (text: string): number => {
    const place = places.get(text) ?? places.size;
    if (place === places.size) places.set(text, place);
    return place;
  };
  return { placeOf, texts: () => [...places.keys()] };
}
