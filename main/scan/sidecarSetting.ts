import { getPersistedFolders, getSetting, setSetting } from '../store/index.ts';

const KEY = 'show-jpeg-sidecars';

/** Whether the user wants to see the JPEG that a camera writes beside a RAW still. */
export const getShowJpegSidecars = () => getSetting(KEY) === 'true';

/** Whether windows still show the JPEGs of a root, for roots that were not scanned since the setting was changed. */
const shownBefore = new Map<string, boolean>();

/** Holds from the next scan or start on. */
export function setShowJpegSidecars(enabled: boolean): void {
  const shown = getShowJpegSidecars();
  for (const { folderPath } of getPersistedFolders())
    shownBefore.set(folderPath, shownBefore.get(folderPath) ?? shown);
  setSetting(KEY, String(enabled));
}

/**
 * Whether the windows show the JPEGs of a root. Call it once in a scan, which then has them shown as the setting says.
 */
export function takeShownJpegSidecars(root: string): boolean {
  const shown = shownBefore.get(root) ?? getShowJpegSidecars();
  shownBefore.delete(root);
  return shown;
}
