import { getPersistedFolders, getSetting, setSetting } from '../store/index.ts';

const KEY = 'show-jpeg-sidecars';

/** Whether the user wants to see the JPEG that a camera writes beside a RAW still. */
export const getShowJpegSidecars = () => getSetting(KEY) === 'true';

/** How the windows show the roots that were not scanned since the setting was changed. */
const shownBefore = new Map<string, boolean>();

/** Holds from the next scan or start on. */
export function setShowJpegSidecars(enabled: boolean): void {
  const shown = getShowJpegSidecars();
  for (const { folderPath } of getPersistedFolders())
    shownBefore.set(folderPath, shownBefore.get(folderPath) ?? shown);
  setSetting(KEY, String(enabled));
}

/** Whether the windows show the JPEGs of a root. From now on, they are taken to do so as the setting says. */
export function takeShownJpegSidecars(root: string): boolean {
  const shown = shownBefore.get(root) ?? getShowJpegSidecars();
  shownBefore.delete(root);
  return shown;
}
