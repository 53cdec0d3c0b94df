import path from 'node:path';
import { broadcastAll, type Page, sendTo } from '../../bridge/main/index.ts';
import type { ScanCompleteEvent, ScanMode, ScanWarning } from '../../common/scan.ts';
import { getCurrentMainMessages } from '../messages/index.ts';
import { pathExists } from '../volumes/index.ts';
import { scanRoot } from './scanRoot.ts';

/** Lists every file of the roots anew. */
export function scanFolders(folderPaths: string[], page?: Page): Promise<ScanCompleteEvent> {
  return scan(folderPaths, 'full', page);
}

/**
 * Looks for what has changed in the roots since they were last scanned. The page, if there is one, is told of what
 * could not be read.
 */
export function scanFoldersDeltaFromMain(
  folderPaths: string[],
  page?: Page | null,
): Promise<ScanCompleteEvent> {
  return scan(folderPaths, 'delta', page);
}

async function scan(folderPaths: string[], mode: ScanMode, page?: Page | null): Promise<ScanCompleteEvent> {
  await Promise.all(folderPaths.map((root) => inTurn(root, mode, page)));
  const scanned: ScanCompleteEvent = { folderPaths, mode };
  broadcastAll('onScanComplete', scanned);
  return scanned;
}

let last = Promise.resolve();
const waiting = new Map<string, Promise<void>>();

/** Roots are scanned one after another. One that still waits for the same scan isn't scanned twice. */
function inTurn(root: string, mode: ScanMode, page?: Page | null): Promise<void> {
  const key = `${mode} ${root}`;
  const asked = waiting.get(key);
  if (asked) return asked;
  last = last.then(() => {
    waiting.delete(key);
    return scanAndWarn(root, mode, page);
  });
  waiting.set(key, last);
  return last;
}

/** Never rejects: whatever happens to one root, the others are scanned and the windows hear the end. */
async function scanAndWarn(root: string, mode: ScanMode, page?: Page | null): Promise<void> {
  try {
    if (mode === 'delta' && !(await pathExists(root))) return;
    const failed = await scanRoot(root, mode);
    if (failed.length > 0) warn(root, mode, failed, page);
  } catch (error) {
    console.error(`[scan] "${root}" could not be scanned:`, error);
    warn(root, mode, [root], page);
  }
}

function warn(folderPath: string, phase: ScanMode, failed: string[], page?: Page | null): void {
  if (!page) return;
  const { fullScan, deltaScan, warning } = getCurrentMainMessages().scanner;
  const issueCount = failed.length;
  const deletedFilesSkipped = phase === 'delta';
  const message = warning({
    folderName: path.basename(folderPath) || folderPath,
    scanLabel: phase === 'full' ? fullScan : deltaScan,
    issueCount,
    deletedFilesSkipped,
  });
  const samplePaths = failed.slice(0, 3);
  const told: ScanWarning = { folderPath, phase, issueCount, deletedFilesSkipped, samplePaths, message };
  sendTo(page, 'onScanWarning', told);
}
