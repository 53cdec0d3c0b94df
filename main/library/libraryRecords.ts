import {
  getAllColorLabels,
  getAllCustomTagAssignments,
  getAllEditVariants,
  getAllMediaAutoStackOverrides,
  getAllMediaStacks,
  getAllRatings,
  getCustomTagSettings,
  getFileLuts,
  getSetting,
  readUiStateSettings,
} from '../store/index.ts';

/** What belongs to the library as a whole, as every load carries it. */
export function readLibraryRecords() {
  return {
    uiState: readUiStateSettings(),
    ratings: getAllRatings(),
    colorLabels: getAllColorLabels(),
    customTagSettings: getCustomTagSettings(),
    customTags: getAllCustomTagAssignments(),
    globalLut: getSetting('globalLut') || null,
    fileLuts: getFileLuts(),
    mediaStacks: getAllMediaStacks(),
    mediaAutoStackOverrides: getAllMediaAutoStackOverrides(),
    editVariants: getAllEditVariants(),
  };
}
