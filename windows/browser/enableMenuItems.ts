import { isAtOrUnder } from '../../common/base/paths.ts';
import { type FileStore, useFileStore } from '../state/index.ts';

/** Enables the items of the menu bar that need something to work on. Returns what ends it, and disables them. */
export function enableMenuItems(): () => void {
  const { setTimeEditMenuEnabled, setGpxImportMenuEnabled } = window.vexaAPI;
  const tellTimeEdit = whenChanged(setTimeEditMenuEnabled);
  const tellGpxImport = whenChanged(setGpxImportMenuEnabled);

  const tell = (now: FileStore, before?: FileStore) => {
    tellTimeEdit(now.selectedFile !== null || now.selectedFiles.size > 0);
    if (now.files !== before?.files || now.activeFolder !== before.activeFolder)
      tellGpxImport(hasStillToLocate(now));
  };
  tell(useFileStore.getState());
  const end = useFileStore.subscribe(tell);
  return () => {
    end();
    tellTimeEdit(false);
    tellGpxImport(false);
  };
}

/** Positions are given to the stills of the folder that is shown. */
function hasStillToLocate({ activeFolder, files }: FileStore): boolean {
  return (
    activeFolder !== null &&
    files.some(
      ({ mediaType, isOffline, filePath }) =>
        mediaType === 'still' && !isOffline && isAtOrUnder(filePath, activeFolder),
    )
  );
}

function whenChanged(tell: (isEnabled: boolean) => void) {
  let told: boolean | undefined;
  return (isEnabled: boolean) => {
    if (isEnabled !== told) tell(isEnabled);
    told = isEnabled;
  };
}
