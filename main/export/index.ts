/** Writes the files that leave the application, and the pictures of edited stills. */
export { calculateFrameTimestamp } from './exif/exifTime.ts';
export { batchInjectExif, injectExif, injectExifFromFileMetadata } from './exif/injectExif.ts';
export type { ExportHost, MessageBox } from './exportHost.ts';
export { injectIccProfileIntoJpeg } from './iccProfile.ts';
export { registerExportIPC } from './operations.ts';
