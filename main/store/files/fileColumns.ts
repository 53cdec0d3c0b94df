import {
  type FileColumns,
  OWN_VALUES,
  type PackedManifest,
  SHARED_VALUES,
} from '../../../common/packedManifest.ts';
import { library } from '../connection.ts';

type Column = keyof FileColumns;

export interface ListedFiles {
  columns: PackedManifest['columns'];
  /** The folders that hold the files, each with its separator at the end. */
  directories: string[];
  /** `Traits` as JSON. */
  traits: string[];
  /** Files whose index rows lack what a window shows first: the thumbnail, the codec or the resolution. */
  incomplete: string[];
}

const objectOf = (names: readonly string[]) => `json_object(${names.map((name) => `'${name}', ${name}`)})`;

const columns: [Column, sql: string][] = [
  ['directory', 'place_of_directory(substr(files.filePath, 1, length(files.filePath) - length(fileName)))'],
  [
    'traits',
    `place_of_traits(json_object(
      'file', json_object(
        'extension', extension, 'codecType', codecType, 'mediaType', ifnull(nullif(mediaType, ''), 'movie')),
      'index', iif(metadataReady IS NULL, NULL, ${objectOf(SHARED_VALUES)})))`,
  ],
  ['fileName', 'fileName'],
  ['fileSize', 'fileSize'],
  ['mtime', 'mtime'],
  [
    'thumbnail',
    'iif(instr(thumbPath, @thumbnails) = 1, substr(thumbPath, length(@thumbnails) + 1), thumbPath)',
  ],
  // As a record, not as a text that the page would parse again, file by file.
  ['afPoint', 'json(iif(json_valid(afPoint), afPoint, NULL))'],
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
    traits: traits.texts(),
    incomplete: JSON.parse(incomplete),
  };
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
