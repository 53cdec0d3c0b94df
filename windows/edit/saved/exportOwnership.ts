import { delay } from 'es-toolkit';

const CHECK_INTERVAL_MS = 16;
const MAX_WAITS = 300;

interface Ownership {
  targetPath: string;
  /** The still that the editor shows. */
  getLiveFilePath: () => string | null;
  /** The still whose edit it holds; another one while the shown still's edit is being read. */
  getOwnerPath: () => string | null;
}

/** Whether the editor's values are those of the target, so that they may be saved for its export. Waits about five seconds. */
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
