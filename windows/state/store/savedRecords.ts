import type { LibraryRecords } from '../../../common/library/libraryLoad.ts';
import { inBackground } from '../background.ts';
import { PathMap } from '../pathMap.ts';
import type { Slice } from './slice.ts';

/** What the user has given to files: marks, LUTs, stacks and variants. A change shows before it is stored. */
export interface SavedRecords {
  restoreRecords: (records: LibraryRecords) => void;
  /** For the request that stores a change which the window shows already. If it fails, what the library holds is shown. */
  saveShown: <Answer>(request: Promise<Answer>, onSuccess?: (answer: Answer) => void) => void;
  /** Shows what the library holds. */
  showStoredRecords: () => void;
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

  return {
    restoreRecords(records) {
      const { restoreMediaStacks, restoreEditVariants } = get();
      set({
        fileRatings: PathMap.of(Object.entries(records.ratings)),
        fileColorLabels: PathMap.of(Object.entries(records.colorLabels)),
        fileCustomTags: PathMap.of(Object.entries(records.customTags)),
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
      saved.then(showIfOutdated, showIfOutdated);
    },

    showStoredRecords() {
      isOutdated = true;
      showIfOutdated();
    },
  };
};
