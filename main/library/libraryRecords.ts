import type { LibraryRecords } from '../../common/library/libraryLoad.ts';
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

/** Every load of the library carries these. */
export function readLibraryRecords(): LibraryRecords {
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
