import { debounce } from 'es-toolkit';
import type { LibraryRecords } from '../../../common/library/libraryLoad.ts';
import { inBackground } from '../background.ts';
import { PathMap } from '../pathMap.ts';
import type { FileStore } from './fileStore.ts';
import type { Slice } from './slice.ts';

/** What the user has given to files: marks, LUTs, stacks and variants. A change shows before it is stored. */
export interface SavedRecords {
  restoreRecords: (records: LibraryRecords) => void;
  /** For the request that stores a change which the window shows already. If it fails, what the library holds is shown. */
  saveShown: <Answer>(request: Promise<Answer>, onSuccess?: (answer: Answer) => void) => void;
  /** Shows what the library holds. */
  showStoredRecords: () => void;
  /** Shows what the library has sent. While a change is being saved, that may lack it, so all is read after the save. */
  showSent: (records: Partial<FileStore>) => void;
}

export const savedRecords: Slice<SavedRecords> = (set, get) => {
  let unanswered = 0;
  let isOutdated = false;

  /**
   * An answer that comes while another change is being saved lacks that change, so the end of that save reads the library
   * again.
   */
  const showIfOutdated = () => {
    if (!isOutdated || unanswered > 0) return;
    inBackground(window.vexaAPI.getLibraryRecords(), (records) => {
      if (unanswered > 0) return;
      isOutdated = false;
      get().restoreRecords(records);
    });
  };

  /** Somebody who goes through photos and rates them doesn't have all read again after each rating. */
  const showAfterSaves = debounce(showIfOutdated, 300);

  return {
    restoreRecords(records) {
      const { restoreMediaStacks, restoreEditVariants } = get();
      set({
        fileRatings: PathMap.unpacked(records.ratings),
        fileColorLabels: PathMap.unpacked(records.colorLabels),
        fileCustomTags: PathMap.unpacked(records.customTags),
        customTagSettings: records.customTagSettings,
        globalLut: records.globalLut,
        fileLuts: PathMap.of(Object.entries(records.fileLuts)),
      });
      restoreMediaStacks(records.mediaStacks, records.mediaAutoStackOverrides);
      restoreEditVariants(records.editVariants);
    },

    saveShown(request, onSuccess) {
      unanswered++;
      const saved = request.finally(() => unanswered--);
      saved.catch(() => {
        isOutdated = true;
      });
      inBackground(saved, onSuccess);
      saved.then(showAfterSaves, showAfterSaves);
    },

    showStoredRecords() {
      isOutdated = true;
      showIfOutdated();
    },
    showSent(records) {
      if (unanswered > 0) isOutdated = true;
      else set(records);
    },
  };
};
