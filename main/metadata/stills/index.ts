/** Reads the metadata of still pictures, without any other program. */
export { readStillMetadata, type StillMetadata } from './readStillMetadata.ts';
