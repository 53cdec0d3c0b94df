/** Asks for metadata, thumbnails, scrub strips and pictures of edits that the library lacks. */
export { backfillActiveFolder } from './backfillActiveFolder.ts';
export { backfillAfterScan } from './backfillAfterScan.ts';
export { drawMissingEdits } from './drawMissingEdits.ts';
export { collectNikonBurstBackfillTargets, readMetadata } from './missingMetadata.ts';
