export { ensureManagedFolderForPath, followRespelledFile, relinkManagedFolder } from './follow.ts';
export { watchForGuests } from './guests.ts';
export { KIVOMA_MARKER_FILE_NAME } from './marker.ts';
export { forgetMissingFiles } from './missingFiles.ts';
export { purgeMissingFiles } from './purge.ts';
export { addRoot, forgetRoot, removeRoot } from './rootFolders.ts';
export type { RootState } from './settleRoots.ts';
export { tellOfMarks, watchFileLuts } from './tellOfMarks.ts';
export { rootsForLoad, startVolumeWatcher, stopVolumeWatcher } from './volumeWatcher.ts';
