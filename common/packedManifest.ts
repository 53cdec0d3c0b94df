import type { FileIndexEntry } from './fileIndex.ts';
import type { PersistedManifest } from './libraryLoad.ts';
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

/** The other values of the index, but for the path and the thumbnail. */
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
  'afPoint',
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

/** The manifest but for its files. The two maps hold only what the columns don't tell. */
export interface ManifestHead extends Omit<PersistedManifest, 'files'> {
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
 * The manifest as it travels to a window, all of it as JSON in bytes: by columns, and what files have in common only
 * once. As plain records it would be three times as large, and each value would be copied into the page by itself.
 */
export interface PackedManifest {
  /** `ManifestHead` */
  head: Uint8Array;
  columns: { [Name in keyof FileColumns]: Uint8Array };
}

/** Runs in the page, as text: it must need nothing from outside. */
export function receiveManifest(ask: () => Promise<PackedManifest>): () => Promise<PersistedManifest> {
  const unpack = (json: Uint8Array) => JSON.parse(new TextDecoder().decode(json));
  const at = <Value>(column: Value[], place: number): Value => {
    const value = column[place];
    if (value === undefined) throw new Error('The library did not arrive whole');
    return value;
  };

  return async () => {
    const packed = await ask();
    const { directories, traits, thumbnailFolder, ...manifest }: ManifestHead = unpack(packed.head);
    const columns = Object.fromEntries(
      Object.entries(packed.columns).map(([name, json]) => [name, unpack(json)]),
    ) as FileColumns;
    const { indexMap, thumbPathMap } = manifest;
    const files: FileEntry[] = [];

    for (const [place, fileName] of columns.fileName.entries()) {
      const { path, isOffline } = at(directories, at(columns.directory, place));
      const { file, index } = at(traits, at(columns.traits, place));
      const filePath = path + fileName;
      files.push({
        filePath,
        fileName,
        fileSize: at(columns.fileSize, place),
        mtime: at(columns.mtime, place),
        ...file,
        isOffline,
      });

      const thumbnail = at(columns.thumbnail, place);
      const thumbPath = thumbnail && !/[/\\]/.test(thumbnail) ? thumbnailFolder + thumbnail : thumbnail;
      if (thumbPath) thumbPathMap[filePath] = thumbPath;
      if (index)
        indexMap[filePath] ??= {
          ...index,
          creationTime: at(columns.creationTime, place),
          overriddenCreationTime: at(columns.overriddenCreationTime, place),
          focalLength: at(columns.focalLength, place),
          aperture: at(columns.aperture, place),
          exposureTime: at(columns.exposureTime, place),
          iso: at(columns.iso, place),
          durationSeconds: at(columns.durationSeconds, place),
          burstGroupId: at(columns.burstGroupId, place),
          fileNumber: at(columns.fileNumber, place),
          shutterCount: at(columns.shutterCount, place),
          afPoint: at(columns.afPoint, place),
          thumbPath,
        };
    }
    return { ...manifest, files };
  };
}
