import { FILE_INDEX_COLUMNS, type FileIndexEntry } from '../../../common/fileIndex.ts';
import type { PersistedFileEntry } from '../../../common/mediaFile.ts';
import { library } from '../connection.ts';

const listingColumns = [
  'filePath',
  'fileName',
  'fileSize',
  'mtime',
  'extension',
  'codecType',
  'mediaType',
  'folderPath',
] as const;
const [, ...indexColumns] = FILE_INDEX_COLUMNS;

/** What the cells of an `IndexedFile` are, in their order. */
export const INDEXED_FILE_COLUMNS = [...listingColumns, ...indexColumns] as const;

/** A listed file and its index row as bare cells. Those of the index are all null when it has no such row. */
export type IndexedFile = [
  ...CellsOf<PersistedFileEntry, typeof listingColumns>,
  ...CellsOf<{ [Column in keyof FileIndexEntry]: FileIndexEntry[Column] | null }, typeof indexColumns>,
];

type CellsOf<Row, Columns extends readonly (keyof Row)[]> = {
  -readonly [Place in keyof Columns]: Row[Columns[Place]];
};

/**
 * The whole library for a window that starts. Cells are read and sent in half the time that records take. Profile
 * labels are as stored: whoever makes records of the cells corrects them.
 */
export function getIndexedFiles(): IndexedFile[] {
  const columns = [
    ...listingColumns.map((column) => `files.${column}`),
    ...indexColumns.map((column) => `file_index.${column}`),
  ];
  return library()
    .prepare<[], IndexedFile>(`SELECT ${columns} FROM files LEFT JOIN file_index USING (filePath)`)
    .raw()
    .all();
}
