/** The folders of the library, and what changes in the records when one moves or goes. */
export { type Copies, findCopies, getUnreadNamesakes, handToCopies } from './copies.ts';
export { getFileLuts, getFileLutTimestamps, saveFileLuts, storeFileLuts } from './fileLuts.ts';
export { clearPersistedState, purgeOrphanedFiles, removePersistedFolder } from './forget.ts';
export { isFormerRoot, isUnderFormerRoot } from './formerRoots.ts';
export { isLibraryPath } from './isLibraryPath.ts';
export {
  beginLeaving,
  endLeaving,
  hasLeftPath,
  isLeaving,
  noteLeftPaths,
  pathOfRecords,
} from './leftPaths.ts';
export {
  getManagedFolderAt,
  getManagedFolderById,
  getManagedFoldersByPrefix,
  upsertManagedFolder,
} from './managedFolders.ts';
export {
  handOverRoot,
  type MovedFiles,
  mergeRoots,
  moveFolder,
  moveRecords,
} from './move.ts';
export { getRootsMovedFrom, updateFolderPath } from './moveRoot.ts';
export { getFolderLabels, saveFolderLabels } from './pathMaps.ts';
export {
  addPersistedFolder,
  getFileFolderPath,
  getFilePathsOfRoot,
  getMaxMtimeForFolder,
  getPersistedFolders,
  rootOf,
  saveFolderOrder,
  updateFolderLastScannedAt,
  updateFolderVolumeUUID,
} from './roots.ts';
