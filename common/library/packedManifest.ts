import type { FileIndexEntry, OwnValues, RecordValues, SharedValues } from './fileIndex.ts';
import type { LibraryLoad } from './libraryLoad.ts';
import type { FileEntry } from './mediaFile.ts';

/** What a file shares with others. */
export interface Traits {
  file: Pick<FileEntry, 'extension' | 'codecType' | 'mediaType'>;
  /** Null when the index doesn't know the file. */
  index: SharedValues | null;
}

export interface Directory {
  /** Ends with its separator. */
  path: string;
  isOffline: boolean;
}

/** A column is null when no file has a value. */
export type OwnColumns = { [Name in keyof OwnValues]: OwnValues[Name][] | null };

/** A value for each file. */
export interface FileColumns extends OwnColumns {
  /** The index of its directory in the part. */
  directory: number[];
  /** The index of its traits in the part. */
  traits: number[];
  fileName: string[];
  fileSize: number[];
  mtime: number[];
  /** The thumbnail's path, or its name alone where it lies in the folder of thumbnails. */
  thumbnail: (string | null)[];
}

/**
 * What a window needs to sort, filter and label some of the library's files. It is stored in columns, each with one
 * value for every file, so the page need not make records of files that it doesn't show (`manifestFiles.ts`). In the
 * page, a column is parsed when it is first read.
 */
export interface FilesPart {
  directories: Directory[];
  traits: Traits[];
  /** Ends with a separator. */
  thumbnailFolder: string;
  /** Clips whose scrub strip is stored. */
  withStrip: string[];
  columns: FileColumns;
}

/** The library as a window needs it to start, but for the files. The maps by file path fill gaps that the parts leave. */
export interface PersistedManifest extends Omit<LibraryLoad, 'files' | 'scrubReadyMap'> {
  indexMap: Record<string, Omit<FileIndexEntry, 'filePath'> & RecordValues>;
}

export type Json = Uint8Array<ArrayBuffer>;

/**
 * The columns of some files as they travel, each as one JSON text: the values of a list would be copied into the page
 * one by one.
 */
export type PackedColumns = { [Name in keyof FileColumns]: Json };

/**
 * One answer while the library is loaded into a page: the files that were read since the last answer or, at the end,
 * the manifest.
 */
export interface PackedManifest {
  /** The page sends this number to get the next answer. With 0, it begins a new load. */
  load: number;
  parts: { columns: PackedColumns; rest: Json }[];
  /** Null until all files were sent. Then a record, and another one with further members of the manifest: the marks. */
  manifest: [Json, Json] | null;
}

/**
 * Loads the library into a page, which takes the files part by part while further ones are still being read. Runs in
 * the page, as text: it must need nothing from outside.
 */
export function receiveManifest(ask: (load: number) => Promise<PackedManifest>) {
  const unpack = (json: Uint8Array) => JSON.parse(new TextDecoder().decode(json));
  const unpackWhenRead = (packed: PackedColumns) => {
    const columns = {};
    for (const [name, json] of Object.entries(packed)) {
      const keep = (value: unknown) => Object.defineProperty(columns, name, { value, enumerable: true });
      const get = () => {
        const values = unpack(json);
        keep(values);
        return values;
      };
      Object.defineProperty(columns, name, { get, enumerable: true, configurable: true });
    }
    return columns as FileColumns;
  };
  return async (takeFiles: (part: FilesPart) => void): Promise<PersistedManifest> => {
    let answer = await ask(0);
    while (!answer.manifest) {
      const { load, parts } = answer;
      const next = ask(load);
      // The question must leave before the page is busy, so that the answer is there afterwards.
      await null;
      for (const { columns, rest } of parts) takeFiles({ ...unpack(rest), columns: unpackWhenRead(columns) });
      answer = await next;
    }
    return Object.assign({}, ...answer.manifest.map(unpack));
  };
}
