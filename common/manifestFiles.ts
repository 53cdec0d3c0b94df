import type { FileIndexEntry } from './fileIndex.ts';
import type { AfPoint, FileMetadata } from './fileMetadata.ts';
import type { FileEntry } from './mediaFile.ts';
import type { FileColumns, OWN_VALUES, PersistedManifest, SHARED_VALUES } from './packedManifest.ts';

type SharedValues = Pick<FileIndexEntry, (typeof SHARED_VALUES)[number]>;
type OwnValues = Pick<FileIndexEntry, (typeof OWN_VALUES)[number]>;

type ByPath<Value> = [filePath: string, value: Value][];

export interface ManifestFiles {
  files: FileEntry[];
  thumbPaths: ByPath<string>;
  /** What lists need of each file, until it is selected and its whole record read. */
  metadata: ByPath<FileMetadata>;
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
    if (thumbPath) found.thumbPaths.push([filePath, thumbPath]);

    const filled = filledRows.get(filePath);
    const shared = filled ?? index;
    if (!shared?.codec || !shared.resolution) continue;
    const own = filled ?? ownValues(columns, place);
    const afPoint = filled ? parseAfPoint(filled.afPoint) : at(columns.afPoint, place);
    found.metadata.push([filePath, metadataOf(file, shared, own, afPoint)]);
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

function metadataOf(
  file: FileEntry,
  shared: SharedValues,
  own: OwnValues,
  afPoint: AfPoint | null,
): FileMetadata {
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
    afPoint,
  };
}

function parseAfPoint(json: string | null): AfPoint | null {
  try {
    return json ? JSON.parse(json) : null;
  } catch {
    return null;
  }
}

function at<Value>(column: readonly Value[], place: number): Value {
  const value = column[place];
  if (value === undefined) throw new Error('The library did not arrive whole');
  return value;
}
