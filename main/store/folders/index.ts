/**
 * The roots of the library, the folders with a marker, and what becomes of records when a folder moves, goes or was
 * copied. Records name their file by its path. So a new table that does so needs its place in `MARKS`, or else in
 * `PATH_COLUMNS`: otherwise its rows stay behind, and the next photo of that name gets them.
 */
export {
  type Copies,
  type FoundCopies,
  findCopies,
  getAlike,
  getUnreadCopies,
  handToCopies,
} from './copies.ts';
export { getFileLuts, getFileLutTimestamps, saveFileLuts, storeFileLuts } from './fileLuts.ts';
export {
  clearPersistedState,
  purgeOrphanedFiles,
  removePersistedFolder,
  removeRootInSteps,
} from './forget.ts';
export { forgetLeavingRoot, isFormerRoot, isUnderFormerRoot, noteLeavingRoot } from './formerRoots.ts';
export { isLibraryPath } from './isLibraryPath.ts';
export {
  beginLeaving,
  endLeaving,
  forgetLeftPath,
  hasLeftPath,
  isLeaving,
  noteLeftPaths,
  pathOfRecords,
} from './leftPaths.ts';
export {
  getBackupsOf,
  getManagedFolderAt,
  getManagedFolderById,
  getManagedFoldersByPrefix,
  setFormerPath,
  upsertManagedFolder,
} from './managedFolders.ts';
export {
  handOverRoot,
  type MovedFiles,
  mergeRoots,
  moveFolder,
  moveRecords,
  pathsAside,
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
export { findOwnMarks, findSharing, keepOwnMarks } from './takeOver.ts';
