/**
 * The sync with iCloud, for a companion app that is gone. It is dormant: nothing keeps the CloudKit helper running, so
 * only the map of LUTs is still written, and users can delete what was stored.
 */
export { stopCloudKitHelper } from './cloudKit.ts';
export { syncFileLutsToICloud } from './lutMap.ts';
export { registerICloudIPC, turnICloudSyncOff } from './operations.ts';
export {
  pauseSyncDuringScan,
  pushPendingSync,
  resumeSyncAfterScan,
  stopPeriodicSync,
} from './passes.ts';
export { syncSingleRating } from './pushRatings.ts';
export { copyScrubToICloud } from './scrubCopies.ts';
