import { debounce } from 'es-toolkit';
import { afterHydration, startDeltaScan } from '../state/index.ts';

/** A drive brings its folders back one after the other. */
const DEBOUNCE_MS = 500;

/** Looks for what has changed in folders that come within reach, in one scan for all of them. Returns its cleanup. */
export function scanOnlineFolders(): () => void {
  const folders = new Set<string>();
  const scan = debounce(() => {
    startDeltaScan([...folders]);
    folders.clear();
  }, DEBOUNCE_MS);
  const end = window.vexaAPI.onVolumeStatusChanged(
    afterHydration(({ folderPath, isOnline }) => {
      if (isOnline) {
        folders.add(folderPath);
        scan();
      } else if (folders.delete(folderPath) && folders.size === 0) scan.cancel();
    }),
  );
  return () => {
    end();
    scan.cancel();
  };
}
