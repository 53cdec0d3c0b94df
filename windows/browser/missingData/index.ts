/** Asks for metadata, thumbnails and scrub strips that the library lacks. */
export { backfillActiveFolder } from './backfillActiveFolder.ts';
export { backfillAfterScan } from './backfillAfterScan.ts';
export { collectNikonBurstBackfillTargets, readMetadata } from './missingMetadata.ts';
