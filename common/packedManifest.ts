import type { FileIndexEntry } from './fileIndex.ts';
import type { LibraryLoad } from './libraryLoad.ts';
import type { FileEntry } from './mediaFile.ts';

/** Values of the index that many files have in common. */
export const SHARED_VALUES = [
  'cameraMake',
  'cameraModel',
  'lensModel',
  'resolution',
  'fps',
  'codec',
  'profile',
  'encoder',
  'colorPrimaries',
  'colorTransfer',
  'orientation',
  'preRotated',
  'thumbReady',
  'metadataReady',
] as const satisfies (keyof FileIndexEntry)[];

/** The other values of the index, but for the path, the thumbnail and the focus point, which no list needs. */
export const OWN_VALUES = [
  'creationTime',
  'overriddenCreationTime',
  'focalLength',
  'aperture',
  'exposureTime',
  'iso',
  'durationSeconds',
  'burstGroupId',
  'fileNumber',
  'shutterCount',
] as const satisfies (keyof FileIndexEntry)[];

/** What a file shares with others. */
export interface Traits {
  file: Pick<FileEntry, 'extension' | 'codecType' | 'mediaType'>;
  /** Null when the index doesn't know the file. */
  index: Pick<FileIndexEntry, (typeof SHARED_VALUES)[number]> | null;
}

export interface Directory {
  /** Ends with its separator. */
  path: string;
  isOffline: boolean;
}

/** What the manifest tells beside its files. The two maps hold only what the columns don't tell. */
export interface ManifestHead extends Omit<LibraryLoad, 'files'> {
  indexMap: Record<string, Omit<FileIndexEntry, 'filePath'>>;
  directories: Directory[];
  traits: Traits[];
  /** Ends with a separator. */
  thumbnailFolder: string;
}

/** A value for each file. */
export type FileColumns = {
  /** The place of its directory in the head. */
  directory: number[];
  /** The place of its traits in the head. */
  traits: number[];
  fileName: string[];
  fileSize: number[];
  mtime: number[];
  /** The name alone of a thumbnail that lies in the folder of thumbnails. */
  thumbnail: (string | null)[];
} & { [Name in (typeof OWN_VALUES)[number]]: FileIndexEntry[Name][] };

/**
 * The library as a window needs it to start: enough of each file to sort, filter and label it. By columns, so that the
 * page makes only the records that it keeps: `readManifestFiles` does.
 */
export interface PersistedManifest {
  head: ManifestHead;
  columns: FileColumns;
}

/** The manifest as it travels to a window, as JSON in bytes: each value would be copied into the page by itself. */
export interface PackedManifest {
  /** `ManifestHead` */
  head: Uint8Array;
  columns: { [Name in keyof FileColumns]: Uint8Array<ArrayBuffer> };
}

/** Runs in the page, as text: it must need nothing from outside. */
export function receiveManifest(ask: () => Promise<PackedManifest>): () => Promise<PersistedManifest> {
  const unpack = (json: Uint8Array) => JSON.parse(new TextDecoder().decode(json));
  return async () => {
    const { head, columns } = await ask();
    const unpacked = Object.entries(columns).map(([name, json]) => [name, unpack(json)]);
    return { head: unpack(head), columns: Object.fromEntries(unpacked) };
  };
}
