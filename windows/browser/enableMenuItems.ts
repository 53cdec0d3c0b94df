import { hasPathPrefix } from '../../common/base/paths.ts';
import { type FileStore, useFileStore } from '../state/index.ts';

/** Enables the items of the menu bar that need something to work on. Returns its cleanup, which disables them. */
export function enableMenuItems(): () => void {
  const { setTimeEditMenuEnabled, setGpxImportMenuEnabled } = window.vexaAPI;
  const enableTimeEdit = skipRepeats(setTimeEditMenuEnabled);
  const enableGpxImport = skipRepeats(setGpxImportMenuEnabled);

  const update = (now: FileStore, before?: FileStore) => {
    enableTimeEdit(now.selectedFile !== null || now.selectedFiles.size > 0);
    if (now.files !== before?.files || now.activeFolder !== before.activeFolder)
      enableGpxImport(hasStillToGeotag(now));
  };
  update(useFileStore.getState());
  const end = useFileStore.subscribe(update);
  return () => {
    end();
    enableTimeEdit(false);
    enableGpxImport(false);
  };
}

/** A GPX import applies to the stills of the active folder. */
function hasStillToGeotag({ activeFolder, files }: FileStore): boolean {
  return (
    activeFolder !== null &&
    files.some(
      ({ mediaType, isOffline, filePath }) =>
        mediaType === 'still' && !isOffline && hasPathPrefix(filePath, activeFolder),
    )
  );
}

function skipRepeats(send: (isEnabled: boolean) => void) {
  let lastSent: boolean | undefined;
  return (isEnabled: boolean) => {
    if (isEnabled !== lastSent) send(isEnabled);
    lastSent = isEnabled;
  };
}
