/**
 * Asks for metadata, thumbnails, scrub strips and pictures of edits that the library lacks. Metadata comes first, since
 * the others would slow its reading down.
 */
export { backfillActiveFolder } from './backfillActiveFolder.ts';
export { backfillAfterScan } from './backfillAfterScan.ts';
export { drawMissingEdits } from './drawMissingEdits.ts';
export { collectNikonBurstBackfillTargets, readMetadata } from './missingMetadata.ts';
