import type { FileIndexEntry } from './fileIndex.ts';
import type { FileMetadata } from './fileMetadata.ts';
import type { FileEntry } from './mediaFile.ts';
import type { FileColumns, OWN_VALUES, PersistedManifest, SHARED_VALUES } from './packedManifest.ts';

type SharedValues = Pick<FileIndexEntry, (typeof SHARED_VALUES)[number]>;
type OwnValues = Pick<FileIndexEntry, (typeof OWN_VALUES)[number]>;

/** The second and the third list have a place for each file. */
export interface ManifestFiles {
  files: FileEntry[];
  thumbPaths: (string | undefined)[];
  /** What lists need of a file, until it is selected and its whole record read. */
  metadata: (FileMetadata | undefined)[];
}

/** The files of the manifest, and what is known of them. */
export function readManifestFiles({ head, columns }: PersistedManifest): ManifestFiles {
  const { directories, traits, thumbnailFolder } = head;
  // Looking up 100,000 paths in plain records takes a second.
  const filledRows = new Map(Object.entries(head.indexMap));
  const otherThumbPaths = new Map(Object.entries(head.thumbPathMap));
  const found: ManifestFiles = { files: [], thumbPaths: [], metadata: [] };

  for (const [place, fileName] of columns.fileName.entries()) {
    const { path, isOffline } = at(directories, at(columns.directory, place));
    const { file: kind, index } = at(traits, at(columns.traits, place));
    const filePath = path + fileName;
    const file: FileEntry = {
      filePath,
      fileName,
      fileSize: at(columns.fileSize, place),
      mtime: at(columns.mtime, place),
      extension: kind.extension,
      codecType: kind.codecType,
      mediaType: kind.mediaType,
      isOffline,
    };
    found.files.push(file);

    const thumbnail = at(columns.thumbnail, place);
    const isInFolder = thumbnail && !/[/\\]/.test(thumbnail);
    const thumbPath = isInFolder ? thumbnailFolder + thumbnail : thumbnail || otherThumbPaths.get(filePath);
    found.thumbPaths.push(thumbPath || undefined);

    const filled = filledRows.get(filePath);
    const shared = filled ?? index;
    const isKnown = shared?.codec && shared.resolution;
    found.metadata.push(isKnown ? metadataOf(file, shared, filled ?? ownValues(columns, place)) : undefined);
  }
  return found;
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
  };
}

function metadataOf(file: FileEntry, shared: SharedValues, own: OwnValues): FileMetadata {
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
  };
}

function at<Value>(column: readonly Value[], place: number): Value {
  const value = column[place];
  if (value === undefined) throw new Error('The library did not arrive whole');
  return value;
}
