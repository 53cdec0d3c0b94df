/**
 * What is known about each file: its listing (`files`), what was read and made from it (`cache`), and what lists are
 * sorted and searched by (`file_index`). Only files that are there are listed. When one goes missing, most of what is
 * stored for it is kept, in case it comes back.
 */
export {
  clearCachedMetadata,
  clearCachedThumbnailPaths,
  clearOrientationHints,
  markMetadataAsOutdated,
  resetLibrary,
  takeClearedThumbnail,
} from './cacheClearing.ts';
export {
  getAllCachedEntries,
  getCachedEntryByFilePath,
  getCachedEntryReadOnly,
  getCacheRowsByFilePaths,
  getCacheThumbRowsByFilePaths,
  getMetadataBatch,
  getPixelsUpright,
  getVersionsRead,
  setPixelsUpright,
  setScrubReady,
} from './cachedEntries.ts';
export { isListedOtherwise, type NewThumbnail, setCachedEntry, setCachedThumbnail } from './cacheWrites.ts';
export {
  clearAllClipAnalysis,
  getAllClipAnalysis,
  getClipAnalysis,
  getUnanalyzedWithThumbs,
  upsertClipAnalysis,
} from './clipAnalysis.ts';
export {
  clearAllFileInfoDeletions,
  clearFileInfoDeletions,
  countFilesNeedingThumbSync,
  type FileToSync,
  getFilesNeedingThumbSync,
  getPendingFileInfoDeletions,
  getUnsyncedFiles,
  markFilesSynced,
  markFilesThumbSynced,
  markFilesUnsynced,
  resetAllFilesSyncStatus,
} from './cloudSync.ts';
export {
  deleteAllThumbnails,
  deleteDerivedFiles,
  EDITED_PREVIEW_CACHE_VERSION,
  editedPreviewCachePath,
  getEditedPreviewDir,
  getThumbnailDir,
  type SourceOfDerivedFiles,
} from './derivedFiles.ts';
export { getDestHash, getThrownAway, setDestHash } from './destHashes.ts';
export { computeFileHash } from './fileHash.ts';
export {
  getAllFileIndex,
  getFileIndexBatch,
  getFileIndexEntry,
  normalizeFileIndexRowForRuntime,
} from './fileIndex.ts';
export {
  forgetIndexedMetadata,
  indexValuesOf,
  upsertFileIndexHints,
  writeFileIndex,
} from './fileIndexWrites.ts';
export {
  getFilesDirectlyInside,
  getKnownFilesOf,
  type KnownFile,
  readFilesInside,
  type SeenFile,
} from './folderContents.ts';
export { deletePersistedFiles, queueCloudDeletions, unlistFiles } from './forgottenFiles.ts';
export {
  deleteGpxAssignments,
  getAllGpxAssignmentPaths,
  getAllGpxAssignments,
  getGpxAssignment,
  setGpxAssignments,
} from './gpxAssignments.ts';
export { getPathsWithRecords, isMarked, moveKeptRecords } from './keptRecords.ts';
export {
  getFileEntries,
  getFilePathByFileName,
  getPersistedFiles,
  getPersistedFilesWithMetadata,
  type ListedFile,
  type PersistedFileWithMetadata,
  readOutdatedFiles,
  upsertPersistedFile,
  upsertPersistedFiles,
} from './listing.ts';
export type { Reading } from './listingReader.ts';
export { takeListingThread } from './listingThread.ts';
export {
  applyGpxAssignmentToMetadata,
  applyTimeOverridesToMetadataMap,
  applyTimeOverrideToMetadata,
  overlayAllGpxAssignmentsOnMetadataMap,
} from './metadataOverlays.ts';
export {
  forgetMissing,
  getMissingAmong,
  getMissingFiles,
  getSeenElsewhere,
  noteHeirs,
  noteMissingFiles,
  takeNewlyMissing,
} from './missingFiles.ts';
export { getListedPaths, type PackedFiles } from './packedFiles.ts';
export {
  deletePhotoReview,
  getAllPhotoReviewPaths,
  getPhotoReview,
  isPictureOfCritique,
  upsertPhotoReview,
} from './photoReviews.ts';
export { copyPrints, getPrint, hasUnreadFiles, storePrint } from './prints.ts';
export {
  deleteSavedFilter,
  deleteSavedSelection,
  getAllSavedFilters,
  getAllSavedSelections,
  upsertSavedFilter,
  upsertSavedSelection,
} from './savedSearches.ts';
export {
  getSearchableFiles,
  getSearchVocabulary,
  type SearchableFile,
  type SearchVocabulary,
} from './searchVocabulary.ts';
export { getStillRows, watchStillRows } from './stillRows.ts';
export { parseStoredMetadata } from './storedMetadata.ts';
export {
  clearTimeOverrides,
  getTimeOverride,
  getTimeOverridesByFilePaths,
  listAllTimeOverrides,
  setTimeOverrides,
} from './timeOverrides.ts';
export {
  deleteAllTrashEntries,
  deleteTrashEntriesByIds,
  deleteTrashEntriesByUnit,
  findFilesOfSizes,
  followTrashedFolder,
  getAllTrashEntries,
  getTrashEntriesByIds,
  getTrashEntriesByUnit,
  getTrashEntryAt,
  getTrashTotalSize,
  getTrashUnits,
  insertTrashEntry,
  setTrashPath,
} from './trashEntries.ts';
export {
  getFilePathsByTags,
  getTagTranslations,
  getUntranslatedTags,
  getVisionTagsWithCounts,
  upsertTagTranslations,
} from './visionTags.ts';
