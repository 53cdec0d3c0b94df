/**
 * What the user has made of the files: marks, stacks, edits and edit variants. No scan can bring this work back, so
 * store it with `storeWork`, which has it on the disk within two seconds. Paths here are display paths: edit variants
 * have marks and edits of their own.
 */
export {
  getAllMediaAutoStackOverrides,
  setMediaAutoStackIgnored,
  setMediaAutoStackTop,
} from './autoStackOverrides.ts';
export { deleteRawCameraMatchForFile, rawCameraMatchSettingKey } from './cameraMatches.ts';
export { batchSetColorLabel, getAllColorLabels, getColorLabel, setColorLabel } from './colorLabels.ts';
export {
  addCustomTagsToFiles,
  clearCustomTagsFromFiles,
  getAllCustomTagAssignments,
  getCustomTagAssignmentsForFile,
  removeCustomTagsFromFiles,
} from './customTagAssignments.ts';
export { getCustomTagSettings, normalizeTagIds, setCustomTagSettings } from './customTagSettings.ts';
export { deleteEditParams, getAllEditParamPaths, getEditParams, setEditParams } from './editParams.ts';
export {
  createEditVariant,
  deleteEditVariant,
  getAllEditVariants,
  getEditVariant,
  resolveVariantSourcePath,
  updateEditVariant,
} from './editVariants.ts';
export { readMarksInThread } from './marksThread.ts';
export { deleteMediaStack, getAllMediaStacks, setMediaStackTop, upsertMediaStack } from './mediaStacks.ts';
export {
  batchSetRating,
  getAllRatings,
  getAllRatingsWithTimestamps,
  getRating,
  getUnsyncedRatings,
  isRated,
  markAllRatingsUnsynced,
  markRatingSynced,
  type RatingRow,
  setRating,
  takeOverFileRatings,
  upsertRatingSynced,
} from './ratings.ts';
export { packMarks, readMarks } from './readMarks.ts';
export { computeSyncKey, getCachedPathsBySyncKey } from './syncKey.ts';
