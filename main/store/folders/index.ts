export { getFileLuts, saveFileLuts } from './fileLuts.ts';
export { clearPersistedState, purgeFiles, removePersistedFolder } from './forget.ts';
export { isFormerRoot, isOfFormerRoot } from './formerRoots.ts';
export { isOfLibrary } from './isOfLibrary.ts';
export { getManagedFolderById, getManagedFoldersByPrefix, upsertManagedFolder } from './managedFolders.ts';
export { type MovedFiles, moveFolder, moveRecords, moveRoot, uniteRoots } from './move.ts';
export { getFolderLabels, saveFolderLabels } from './pathMaps.ts';
export {
  addPersistedFolder,
  getFileFolderPath,
  getFilePathsOfRoot,
  getMaxMtimeForFolder,
  getPersistedFolders,
  saveFolderOrder,
  updateFolderLastScannedAt,
  updateFolderVolumeUUID,
} from './roots.ts';
