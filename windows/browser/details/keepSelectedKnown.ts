import { type FileStore, useFileStore } from '../../state/index.ts';
import { isOutOfReach } from './isOutOfReach.ts';
import { loadSelectedFileMetadata } from './loadSelectedFileMetadata.ts';
import { isFullRecord, recordOf } from './records.ts';

/**
 * Has the full record of whatever is selected loaded, also while the details are hidden: its card shows some of it, and
 * its menu copies it. Returns what ends it.
 */
export function keepSelectedKnown(): () => void {
  const load = ({ selectedFile }: FileStore) => {
    if (selectedFile) void loadSelectedFileMetadata(selectedFile);
  };
  load(useFileStore.getState());
  return useFileStore.subscribe((now, before) => {
    // A drive may come back, and a file may change.
    if (now.selectedFile !== before.selectedFile || isSelectedKnown(now) !== isSelectedKnown(before))
      load(now);
  });
}

/** Whether nothing more can be found out about the selected file just now. */
export function isSelectedKnown(state: FileStore): boolean {
  const { selectedFile } = state;
  return (
    !selectedFile ||
    isOutOfReach(state, selectedFile) ||
    isFullRecord(selectedFile, recordOf(state, selectedFile))
  );
}
