import type { FileMetadata } from '../metadata/fileMetadata.ts';
import type { ListedMetadata, OwnValues, SharedValues } from './fileIndex.ts';
import type { FileEntry } from './mediaFile.ts';
import type { FilesPart, OwnColumns, PersistedManifest } from './packedManifest.ts';

/**
 * Makes the records of a part's files, in the order of the part. All else about a file, such as its metadata, is read
 * by the file's position in the part.
 */
export const filesOf = ({ directories, traits, columns }: FilesPart): FileEntry[] =>
  columns.fileName.map((fileName, position) => {
    const { path, isOffline } = at(directories, at(columns.directory, position));
    const { extension, codecType, mediaType } = at(traits, at(columns.traits, position)).file;
    return {
      filePath: path + fileName,
      fileName,
      fileSize: at(columns.fileSize, position),
      mtime: at(columns.mtime, position),
      extension,
      codecType,
      mediaType,
      isOffline,
    };
  });

/**
 * Reads the thumbnail's path and the metadata of a file, by the file's position in its part. Values that the part lacks
 * are taken from the manifest.
 */
export function fileReader({ indexMap, thumbPathMap }: PersistedManifest) {
  // Looking up 100,000 paths in plain records takes a second.
  const rows = new Map(Object.entries(indexMap));
  const thumbPaths = new Map(Object.entries(thumbPathMap));
  return {
    thumbPathOf({ filePath }: FileEntry, { thumbnailFolder, columns }: FilesPart, position: number) {
      const thumbnail = at(columns.thumbnail, position);
      const isInFolder = thumbnail && !/[/\\]/.test(thumbnail);
      // An empty text means that there is no thumbnail.
      return (isInFolder ? thumbnailFolder + thumbnail : thumbnail) || thumbPaths.get(filePath) || undefined;
    },
    /** The metadata that lists need. When a file is selected, all its metadata is read. */
    metadataOf(file: FileEntry, { traits, columns }: FilesPart, position: number) {
      const row = rows.get(file.filePath);
      if (row) return metadataOf(file, row, (name) => row[name]);
      const { index } = at(traits, at(columns.traits, position));
      if (!index) return undefined;
      const own: OwnColumns = columns;
      return metadataOf(file, index, (name) => {
        const column = own[name];
        return column === null ? null : at(column, position);
      });
    },
  };
}

/** Nothing unless the index knows at least the codec and the resolution. */
function metadataOf(
  file: FileEntry,
  shared: SharedValues,
  own: <Name extends keyof OwnValues>(name: Name) => OwnValues[Name] | null,
): (FileMetadata & ListedMetadata) | undefined {
  if (!shared.codec || !shared.resolution) return undefined;
  const overriddenCreationTime = own('overriddenCreationTime');
  return {
    _partialFromIndex: true,
    fileName: file.fileName,
    filePath: file.filePath,
    fileSize: file.fileSize,
    fileSizeFormatted: '',
    codec: shared.codec,
    resolution: shared.resolution,
    fps: shared.fps ?? '',
    duration: '',
    durationSeconds: own('durationSeconds') ?? 0,
    creationTime: overriddenCreationTime || own('creationTime'),
    creationTimeOverridden: Boolean(overriddenCreationTime),
    encoder: shared.encoder,
    colorTransfer: shared.colorTransfer,
    colorPrimaries: shared.colorPrimaries,
    cameraMake: shared.cameraMake,
    cameraModel: shared.cameraModel,
    lensModel: shared.lensModel,
    iso: own('iso'),
    aperture: own('aperture'),
    exposureTime: own('exposureTime'),
    focalLength: own('focalLength'),
    profile: shared.profile,
    orientation: shared.orientation,
    preRotated: shared.preRotated === null ? undefined : shared.preRotated === 1,
    burstGroupId: own('burstGroupId'),
    fileNumber: own('fileNumber'),
    shutterCount: own('shutterCount'),
    focusDistance: own('focusDistance'),
  };
}

function at<Value>(column: readonly Value[], position: number): Value {
  const value = column[position];
  if (value === undefined) throw new Error('The library did not arrive whole');
  return value;
}
