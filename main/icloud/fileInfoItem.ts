/*
 * Turns one library row into the plain object that goes to the cloud, joining fields of the row
 * with a fixed choice of its stored camera metadata.
 */
import { pick, pickBy } from 'es-toolkit';
import { type FileToSync, parseStoredMetadata } from '../store/index.ts';

const METADATA_FIELDS = [
  'codec',
  'resolution',
  'fps',
  'cameraModel',
  'lensModel',
  'duration',
  'durationSeconds',
  'colorSpace',
  'colorTransfer',
  'colorPrimaries',
  'bitRate',
  'audioCodec',
  'audioSampleRate',
  'audioChannels',
  'creationTime',
  'encoder',
  'frameCount',
  'cameraMake',
  'firmware',
  'serialNumber',
  'lensSerialNumber',
  'whiteBalance',
  'focusMode',
  'iso',
  'aperture',
] as const;

/** What the cloud learns of a file. Empty values are left out, except for its size. */
export function buildFileInfoItem(file: FileToSync) {
  // Without stored metadata the item still goes out, with what the row itself holds.
  const metadata = parseStoredMetadata(file.metadata) ?? {};
  const described = {
    ...pick(file, ['filePath', 'fileName', 'folderPath', 'codecType', 'thumbPath']),
    ...pick(metadata, METADATA_FIELDS),
    pictureControl: metadata.profile,
  };
  // Boolean drops numbers too, so an fps of 0 is left out; fileSize joins after the filter, so a
  // size of 0 stays.
  return { ...pickBy(described, Boolean), fileSize: file.fileSize };
}
