/** Reads the metadata of still pictures, without any other program. */
export { readStillMetadata } from './readStillMetadata.ts';
