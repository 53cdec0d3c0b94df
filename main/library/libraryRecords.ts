import type { LibraryRecords, PackedMarks } from '../../common/library/libraryLoad.ts';
import {
  getAllEditVariants,
  getAllMediaAutoStackOverrides,
  getAllMediaStacks,
  getCustomTagSettings,
  getFileLuts,
  getSetting,
  packMarks,
  readUiStateSettings,
} from '../store/index.ts';

/** Every load of the library carries these. */
export const readLibraryRecords = (): LibraryRecords => ({ ...readOtherRecords(), ...packMarks() });

/** All but the marks, which are read in a thread while a window starts. */
export function readOtherRecords(): Omit<LibraryRecords, keyof PackedMarks> {
  return {
    uiState: readUiStateSettings(),
    customTagSettings: getCustomTagSettings(),
    globalLut: getSetting('globalLut') || null,
    fileLuts: getFileLuts(),
    mediaStacks: getAllMediaStacks(),
    mediaAutoStackOverrides: getAllMediaAutoStackOverrides(),
    editVariants: getAllEditVariants(),
  };
}
