import { mapValues, omit } from 'es-toolkit';
import {
  FILE_INDEX_COLUMNS,
  type FileIndexEntry,
  METADATA_COLUMNS,
} from '../../../common/library/fileIndex.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { statement } from '../connection.ts';
import { parseStoredMetadata } from './storedMetadata.ts';

/** What a write knows of a file; the rest is null. */
type Findings = Pick<FileIndexEntry, 'filePath'> & Partial<FileIndexEntry>;

const merge = statement<[cells: unknown[]]>(`
  INSERT INTO file_index (${FILE_INDEX_COLUMNS}, updatedAt)
  VALUES (${FILE_INDEX_COLUMNS.map(() => '?')}, ?)
  ON CONFLICT (filePath) DO UPDATE SET
    ${FILE_INDEX_COLUMNS.map((column) => `${column} = ${merged(column)}`)}, updatedAt = excluded.updatedAt`);

const forgetMetadata = statement<[filePath: string]>(`
  UPDATE file_index SET ${Object.keys(omit(METADATA_COLUMNS, ['preRotated'])).map((column) => `${column} = NULL`)}
  WHERE filePath = ?`);

/** SQL for the value that a column has after a further write. */
function merged(column: (typeof FILE_INDEX_COLUMNS)[number]): string {
  switch (column) {
    // A new look at the file may find that it has none of these after all.
    case 'lensModel':
    case 'afPoint':
    case 'burstGroupId':
    case 'fileNumber':
    case 'shutterCount':
      return `iif(excluded.metadataReady, excluded.${column}, ${column})`;
    case 'thumbReady':
    case 'metadataReady':
      return `max(excluded.${column}, ${column})`;
    default:
      return `ifnull(excluded.${column}, ${column})`;
  }
}

export function writeFileIndex(
  filePath: string,
  metadata: string | null,
  thumbPath: string | null,
  time = Date.now(),
): void {
  const findings: Findings = {
    ...indexValuesOf(parseStoredMetadata(metadata) ?? {}),
    filePath,
    thumbPath,
    thumbReady: thumbPath ? 1 : 0,
    metadataReady: metadata ? 1 : 0,
  };
  store(findings, time, '[file_index] write-through failed:');
}

export function indexThumbnail(thumbnail: {
  filePath: string;
  thumbPath: string;
  preRotated: boolean;
  orientation: number | null;
}): void {
  const { filePath, thumbPath, orientation, preRotated } = thumbnail;
  const findings: Findings = {
    filePath,
    thumbPath,
    orientation,
    preRotated: preRotated ? 1 : 0,
    thumbReady: 1,
  };
  store(findings, Date.now(), '[file_index] thumbnail write-through failed:');
}

/** Notes what was found out about a file on the way, before its metadata are read. */
export function upsertFileIndexHints(hints: {
  filePath: string;
  creationTime?: string;
  exposureTime?: string | null;
  orientation?: number | null;
  preRotated?: boolean | null;
  thumbPath?: string | null;
  metadataReady?: 0 | 1;
}): void {
  const findings: Findings = {
    ...hints,
    preRotated: METADATA_COLUMNS.preRotated.from(hints.preRotated),
    thumbReady: hints.thumbPath ? 1 : 0,
  };
  store(findings, Date.now(), '[file_index] hint write-through failed:');
}

/** Forgets the values of a file that another has replaced. They would otherwise stay wherever the new file has none. */
export function forgetIndexedMetadata(filePath: string): void {
  attempt('[file_index] old values were not removed:', filePath, () => forgetMetadata.run(filePath));
}

function store(findings: Findings, updatedAt: number, logPrefix: string): void {
  const { thumbReady = 0, metadataReady = 0 } = findings;
  const entry: Findings = { ...findings, thumbReady, metadataReady };
  attempt(logPrefix, findings.filePath, () =>
    merge.run([...FILE_INDEX_COLUMNS.map((column) => entry[column] ?? null), updatedAt]),
  );
}

/** The index only helps to find and sort: when it can't be written, what was read from the file counts all the same. */
function attempt(logPrefix: string, filePath: string, write: () => unknown): void {
  try {
    write();
  } catch (error) {
    console.error(logPrefix, filePath, error);
  }
}

/** The part of a metadata record that the index holds. */
export function indexValuesOf(metadata: FileMetadata) {
  return mapValues(METADATA_COLUMNS, ({ from }, name) => from(metadata[name])) as Pick<
    FileIndexEntry,
    keyof typeof METADATA_COLUMNS
  >;
}
