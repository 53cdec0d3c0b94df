/**
 * Writes the files that leave the application. Each goes through `saveExport`, which settles its name, asks about an
 * existing file and puts the finished one into place. An export never replaces the file that it was made from.
 */
export { calculateFrameTimestamp } from './exif/exifTime.ts';
export { batchInjectExif, injectExif, injectExifFromFileMetadata } from './exif/injectExif.ts';
export type { ExportHost, MessageBox } from './exportHost.ts';
export { injectIccProfileIntoJpeg } from './iccProfile.ts';
export { registerExportIPC } from './operations.ts';
