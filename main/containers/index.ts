/** Reads the containers of camera files: what they hold and where, without decoding any picture. */
export { boxAt, boxesIn, contentOf } from './boxes.ts';
export { type ByteRange, type Bytes, bytesOf, wholeOf } from './bytes.ts';
export { type CameraFile, inspectFile, withCameraFile } from './cameraFile.ts';
export {
  type EmbeddedPreview,
  type EmbeddedPreviews,
  embeddedPreviews,
  findEmbeddedPreviews,
} from './embeddedPreviews.ts';
export { type Container, containerOf, type Exif, exifAt, findExif } from './exif.ts';
export { type HeifPicture, readHeif } from './heif.ts';
export { findIptcText } from './iptc.ts';
export { getJpegDimensions, type JpegParts, jpegParts } from './jpeg.ts';
export type { Maker, MakerNote } from './makerNote.ts';
export { type Movie, readMovie, type Track } from './movie.ts';
export { hasCompleteNikonRawData } from './nikonRawData.ts';
export { findOrientation } from './orientation.ts';
export { type PngParts, pngParts } from './png.ts';
export { type RafParts, rafParts } from './raf.ts';
export {
  allDirectories,
  type Directory,
  dataOf,
  directoryOf,
  findValue,
  firstDirectory,
  nextDirectory,
  numberOf,
  numbersOf,
  textOf,
} from './tiff.ts';
export { findXmp } from './xmp.ts';
