/** Asks for metadata, thumbnails and scrub strips that the library lacks. */
export { completeChosenFolders } from './completeChosenFolders.ts';
export { completeScannedFiles } from './completeScannedFiles.ts';
export { readMetadata, withoutBurst } from './missingMetadata.ts';
