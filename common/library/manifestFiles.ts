import type { FileMetadata } from '../metadata/fileMetadata.ts';
import type { FileIndexEntry } from './fileIndex.ts';
import type { FileEntry } from './mediaFile.ts';
import type {
  FileColumns,
  FilesPart,
  OWN_VALUES,
  PersistedManifest,
  SHARED_VALUES,
} from './packedManifest.ts';

type SharedValues = Pick<FileIndexEntry, (typeof SHARED_VALUES)[number]>;
type OwnValues = Pick<FileIndexEntry, (typeof OWN_VALUES)[number]> & Pick<FileMetadata, 'focusDistance'>;

/** A listed file, and what is known of it. */
export interface ManifestFile {
  file: FileEntry;
  thumbPath: string | undefined;
  /** What lists need, until the file is selected and its whole record read. */
  metadata: FileMetadata | undefined;
}

/** The files as they arrived. */
export const readFiles = (part: FilesPart): ManifestFile[] =>
  part.columns.fileName.map((fileName, position) => readFile(part, fileName, position));

function readFile(
  { directories, traits, thumbnailFolder, columns }: FilesPart,
  fileName: string,
  position: number,
) {
  const { path, isOffline } = at(directories, at(columns.directory, position));
  const { file: kind, index } = at(traits, at(columns.traits, position));
  const file: FileEntry = {
    filePath: path + fileName,
    fileName,
    fileSize: at(columns.fileSize, position),
    mtime: at(columns.mtime, position),
    extension: kind.extension,
    codecType: kind.codecType,
    mediaType: kind.mediaType,
    isOffline,
  };
  const thumbnail = at(columns.thumbnail, position);
  const isInFolder = thumbnail && !/[/\\]/.test(thumbnail);
  return {
    file,
    thumbPath: (isInFolder ? thumbnailFolder + thumbnail : thumbnail) || undefined,
    metadata: index ? metadataOf(file, index, ownValues(columns, position)) : undefined,
  };
}

/** Adds the thumbnails and index rows that the manifest has and the files' parts lacked. */
export function* fillGaps(
  files: readonly ManifestFile[],
  { indexMap, thumbPathMap }: PersistedManifest,
): Generator<ManifestFile> {
  // Looking up 100,000 paths in plain records takes a second.
  const rows = new Map(Object.entries(indexMap));
  const thumbPaths = new Map(Object.entries(thumbPathMap));
  for (const { file, thumbPath, metadata } of files) {
    const row = rows.get(file.filePath);
    yield {
      file,
      thumbPath: thumbPath ?? thumbPaths.get(file.filePath),
      metadata: row ? metadataOf(file, row, row) : metadata,
    };
  }
}

function ownValues(columns: FileColumns, position: number): OwnValues {
  return {
    creationTime: at(columns.creationTime, position),
    overriddenCreationTime: at(columns.overriddenCreationTime, position),
    focalLength: at(columns.focalLength, position),
    aperture: at(columns.aperture, position),
    exposureTime: at(columns.exposureTime, position),
    iso: at(columns.iso, position),
    durationSeconds: at(columns.durationSeconds, position),
    burstGroupId: at(columns.burstGroupId, position),
    fileNumber: at(columns.fileNumber, position),
    shutterCount: at(columns.shutterCount, position),
    focusDistance: at(columns.focusDistance, position),
  };
}

/** Nothing unless the index knows at least the codec and the resolution. */
function metadataOf(file: FileEntry, shared: SharedValues, own: OwnValues): FileMetadata | undefined {
  if (!shared.codec || !shared.resolution) return undefined;
  return {
    _partialFromIndex: true,
    ...(shared.metadataReady === 0 && { _isOutdated: true }),
    fileName: file.fileName,
    filePath: file.filePath,
    fileSize: file.fileSize,
    fileSizeFormatted: '',
    codec: shared.codec,
    resolution: shared.resolution,
    fps: shared.fps ?? '',
    duration: '',
    durationSeconds: own.durationSeconds ?? 0,
    creationTime: own.overriddenCreationTime || own.creationTime,
    creationTimeOverridden: Boolean(own.overriddenCreationTime),
    encoder: shared.encoder,
    colorTransfer: shared.colorTransfer,
    colorPrimaries: shared.colorPrimaries,
    cameraMake: shared.cameraMake,
    cameraModel: shared.cameraModel,
    lensModel: shared.lensModel,
    iso: own.iso,
    aperture: own.aperture,
    exposureTime: own.exposureTime,
    focalLength: own.focalLength,
    profile: shared.profile,
    orientation: shared.orientation,
    preRotated: shared.preRotated === null ? undefined : shared.preRotated === 1,
    burstGroupId: own.burstGroupId,
    fileNumber: own.fileNumber,
    shutterCount: own.shutterCount,
    focusDistance: own.focusDistance,
  };
}

function at<Value>(column: readonly Value[], position: number): Value {
  const value = column[position];
  if (value === undefined) throw new Error('The library did not arrive whole');
  return value;
}
