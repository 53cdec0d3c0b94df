/**
 * Reads the metadata of still pictures, without any other program. Each maker's tags are a table in a file of its own,
 * and `makers.ts` lists these. The standard tags are in `exif.ts` and `xmp.ts`.
 */
export { readStillMetadata } from './readStillMetadata.ts';
