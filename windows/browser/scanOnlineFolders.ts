import { lookForChanges, onceLoaded } from '../state/index.ts';
import { whenQuiet } from './whenQuiet.ts';

/** A drive brings its folders back one after the other. */
const QUIET_MS = 500;

/** Looks for what has changed in folders that come within reach, in one scan for all of them. Returns what ends it. */
export function scanOnlineFolders(): () => void {
  const folders = new Set<string>();
  const scan = whenQuiet(QUIET_MS, () => {
    lookForChanges([...folders]);
    folders.clear();
  });
  const end = window.vexaAPI.onVolumeStatusChanged(
    onceLoaded(({ folderPath, isOnline }) => {
      if (isOnline) {
        folders.add(folderPath);
        scan.ask();
      } else if (folders.delete(folderPath) && folders.size === 0) scan.cancel();
    }),
  );
  return () => {
    end();
    scan.cancel();
  };
}
