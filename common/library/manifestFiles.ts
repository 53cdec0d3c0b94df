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
  part.columns.fileName.map((fileName, place) => readFile(part, fileName, place));

function readFile(
  { directories, traits, thumbnailFolder, columns }: FilesPart,
  fileName: string,
  place: number,
) {
  const { path, isOffline } = at(directories, at(columns.directory, place));
  const { file: kind, index } = at(traits, at(columns.traits, place));
  const file: FileEntry = {
    filePath: path + fileName,
    fileName,
    fileSize: at(columns.fileSize, place),
    mtime: at(columns.mtime, place),
    extension: kind.extension,
    codecType: kind.codecType,
    mediaType: kind.mediaType,
    isOffline,
  };
  const thumbnail = at(columns.thumbnail, place);
  const isInFolder = thumbnail && !/[/\\]/.test(thumbnail);
  return {
    file,
    thumbPath: (isInFolder ? thumbnailFolder + thumbnail : thumbnail) || undefined,
    metadata: index ? metadataOf(file, index, ownValues(columns, place)) : undefined,
  };
}

/** Completes files of which their parts told less than the manifest does. */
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

function ownValues(columns: FileColumns, place: number): OwnValues {
  return {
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
    focusDistance: at(columns.focusDistance, place),
  };
}

/** Nothing unless the index knows at least the codec and the resolution. */
function metadataOf(file: FileEntry, shared: SharedValues, own: OwnValues): FileMetadata | undefined {
  if (!shared.codec || !shared.resolution) return undefined;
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

function at<Value>(column: readonly Value[], place: number): Value {
  const value = column[place];
  if (value === undefined) throw new Error('The library did not arrive whole');
  return value;
}
