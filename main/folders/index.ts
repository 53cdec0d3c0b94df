/**
 * The root folders of the library: where they are, and what follows when a folder moves, comes or goes. Marks and edits
 * are stored by path, so they follow moved folders; the first lines of `recognizeFolder.ts` explain how. Nothing is moved or
 * forgotten without proof that the right disk is there: one that doesn't answer proves nothing.
 */
export { broadcastHandedOver, broadcastMarks, broadcastRemovedFiles, watchFileLuts } from './broadcasts.ts';
export { findReadCopies, readPrints } from './copies.ts';
export { findFolder } from './findFolder.ts';
export { followRespelledFile, handOverRecords, relinkManagedFolder } from './follow.ts';
export { nameOfForeignVolume, watchForForeignVolume } from './foreignVolume.ts';
export { isKnownFolder } from './isStillThere.ts';
export {
  bringMarksAlong,
  findReturned,
  parkReplacedPhotos,
  recognizePhoto,
  shareWithNewCopies,
  takeUpKeptMarks,
} from './keptMarks.ts';
export { acceptLibraryDisk } from './libraryDisk.ts';
export { KIVOMA_MARKER_FILE_NAME, readFolderId } from './marker.ts';
export { forgetMissingFiles } from './missingFiles.ts';
export { purgeMissingFiles } from './purge.ts';
export { ensureManagedFolderForPath, recognizeFolder } from './recognizeFolder.ts';
export { addRoot, forgetRoot, removeRoot, rootsRemoved } from './rootFolders.ts';
export {
  type HeldRoot,
  holdUnlessAway,
  isFirstCard,
  isNamedByCard,
  nameOfVolume,
} from './rootProof.ts';
export type { RootState } from './settleRoots.ts';
export { reportRootsAgain, rootsForLoad, startVolumeWatcher, stopVolumeWatcher } from './volumeWatcher.ts';
