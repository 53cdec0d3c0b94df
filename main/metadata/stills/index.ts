/** Reads what still pictures tell about themselves, without any other program. */
export { readStillMetadata, type StillMetadata } from './readStillMetadata.ts';
