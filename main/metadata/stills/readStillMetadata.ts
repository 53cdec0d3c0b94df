import path from 'node:path';
import { formatBytes } from '../../../common/base/formatBytes.ts';
import { extensionOf, mediaKindOf, STILL_RAW_EXTENSIONS } from '../../../common/library/mediaKinds.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Bytes, type Exif, findExif, findOrientation, inspectFile } from '../../containers/index.ts';
import { EMPTY_STILL_METADATA } from './emptyStillMetadata.ts';
import { readExif } from './exif.ts';
import { readLensCorrection } from './lensCorrection.ts';
import { readMakerNote } from './makers.ts';
import { readPicture } from './picture.ts';
import { readRating } from './rating.ts';

export interface StillMetadata {
  metadata: FileMetadata;
  /** The stars that the file carries, 0 to 5; null when it says nothing. */
  rating: number | null;
}

/** Null when the file can't be read or is no picture. The record has what a damaged file still yields. */
export function readStillMetadata(filePath: string): Promise<StillMetadata | null> {
  return inspectFile(filePath, (bytes) => describe(bytes, filePath));
}

function describe(bytes: Bytes, filePath: string): StillMetadata | null {
  const exif = findExif(bytes);
  const picture = readPicture(bytes, exif);
  if (!exif && !picture) return null;
  const metadata: FileMetadata = {
    ...EMPTY_STILL_METADATA,
    ...describeFile(filePath, bytes.size),
    ...picture,
    ...(exif && readTags(bytes, exif, filePath)),
    orientation: findOrientation(bytes),
  };
  return { metadata, rating: readRating(bytes, exif) };
}

function describeFile(filePath: string, fileSize: number): FileMetadata {
  const fileName = path.basename(filePath);
  const extension = extensionOf(fileName);
  return {
    fileName,
    filePath,
    fileSize,
    fileSizeFormatted: formatBytes(fileSize),
    codec: mediaKindOf(extension)?.codecType ?? (extension.slice(1).toUpperCase() || 'Unknown'),
  };
}

function readTags(bytes: Bytes, exif: Exif, filePath: string): FileMetadata {
  const standard = readExif(exif);
  const makersOwn = readMakerNote(exif);
  const fields = { ...standard, ...makersOwn, lensModel: nameOfLens(standard, makersOwn) };
  return { ...fields, ...readLensCorrection(bytes, exif, fields, holdsSensorData(filePath)) };
}

/** Some cameras write only the range of the lens as its name; then the maker note knows more. */
const RANGE_ONLY = /^[\d.-]+ ?mm f\/[\d.-]+$/i;

function nameOfLens(standard: FileMetadata, makersOwn: FileMetadata): string | null {
  const name = standard.lensModel ?? null;
  return name && !RANGE_ONLY.test(name) ? name : (makersOwn.lensModel ?? name);
}

/** A DNG brings corrections of its own kind. */
function holdsSensorData(filePath: string): boolean {
  const extension = extensionOf(path.basename(filePath));
  return extension !== '.dng' && STILL_RAW_EXTENSIONS.includes(extension);
}
