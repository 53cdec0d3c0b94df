import { delay } from 'es-toolkit';

const CHECK_INTERVAL_MS = 16;
const MAX_WAITS = 300;

interface Ownership {
  targetPath: string;
  /** The still that the editor shows. */
  getLiveFilePath: () => string | null;
  /** The still whose edit the editor holds; null while the edit of the shown still is being read. */
  getOwnerPath: () => string | null;
}

/**
 * Whether the editor holds the edit of the target, so that it may be saved for the export. Waits about five seconds.
 */
export async function waitForEditExportOwnership({
  targetPath,
  getLiveFilePath,
  getOwnerPath,
}: Ownership): Promise<boolean> {
  for (let waits = 0; getLiveFilePath() === targetPath; waits++) {
    if (getOwnerPath() === targetPath) return true;
    if (waits === MAX_WAITS) break;
    await delay(CHECK_INTERVAL_MS);
  }
  return false;
}
