import { type FileStore, useFileStore } from '../../state/index.ts';
import { isFileOffline } from './isFileOffline.ts';
import { loadSelectedFileMetadata } from './loadSelectedFileMetadata.ts';
import { isFullRecord, recordOf } from './records.ts';

/**
 * Has the full record of whatever is selected loaded, also while the details are hidden: its card shows some of it, and
 * its menu copies it. Returns its cleanup.
 */
export function autoLoadSelectedMetadata(): () => void {
  const load = ({ selectedFile }: FileStore) => {
    if (selectedFile) void loadSelectedFileMetadata(selectedFile);
  };
  load(useFileStore.getState());
  return useFileStore.subscribe((now, before) => {
    // Load also when the file's drive comes back, or when the full record is dropped because the file has changed.
    if (
      now.selectedFile !== before.selectedFile ||
      isSelectedMetadataLoaded(now) !== isSelectedMetadataLoaded(before)
    )
      load(now);
  });
}

/** Whether there is no more metadata to load for the selected file. */
export function isSelectedMetadataLoaded(state: FileStore): boolean {
  const { selectedFile } = state;
  return (
    !selectedFile ||
    isFileOffline(state, selectedFile) ||
    isFullRecord(selectedFile, recordOf(state, selectedFile))
  );
}
