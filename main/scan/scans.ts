import path from 'node:path';
import { Mutex } from 'es-toolkit';
import { broadcastAll, type Page, sendTo } from '../../bridge/main/index.ts';
import { withLock } from '../../common/base/withLock.ts';
import type { ScanCompleteEvent, ScanMode, ScanWarning } from '../../common/library/scan.ts';
import { analyzeAfterScan } from '../ai/index.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import { pauseSyncDuringScan, pushPendingSync, resumeSyncAfterScan } from '../icloud/index.ts';
import { isFormerRoot } from '../store/index.ts';
import { pathExists, WAKE_LIMIT_MS } from '../volumes/index.ts';
import { scanRoot } from './scanRoot.ts';

/** Lists every file of the roots anew. */
export function scanFolders(folderPaths: string[], page?: Page): Promise<ScanCompleteEvent> {
  return scan(folderPaths, 'full', page);
}

/**
 * Looks for changes in the roots since their last scan. The page, if given, gets a warning about unreadable paths.
 * Ejected disks are skipped silently, unless nothing else was to be scanned.
 */
export function scanFoldersDeltaFromMain(
  folderPaths: string[],
  page?: Page | null,
): Promise<ScanCompleteEvent> {
  return scan(folderPaths, 'delta', page);
}

async function scan(folderPaths: string[], mode: ScanMode, page?: Page | null): Promise<ScanCompleteEvent> {
  pauseSyncDuringScan();
  const wereThere = await Promise.all(folderPaths.map((root) => enqueueScan(root, mode, page)));
  resumeSyncAfterScan();
  if (!wereThere.includes(true)) for (const root of folderPaths) warn(root, mode, [root], page);
  const scanned: ScanCompleteEvent = { folderPaths, mode };
  broadcastAll('onScanComplete', scanned);
  void pushPendingSync();
  if (page) analyzeAfterScan(page);
  return scanned;
}

const scanMutex = new Mutex();
const waiting = new Map<string, Promise<boolean>>();

/** Roots are scanned one after another. One that still waits for the same scan isn't scanned twice. */
function enqueueScan(root: string, mode: ScanMode, page?: Page | null): Promise<boolean> {
  const key = `${mode} ${root}`;
  const asked = waiting.get(key);
  if (asked) return asked;
  const scanned = withLock(scanMutex, () => {
    waiting.delete(key);
    return scanAndWarn(root, mode, page);
  });
  waiting.set(key, scanned);
  return scanned;
}

/**
 * Never rejects: whatever happens to one root, the others are scanned and the windows get the event. False when the root
 * was skipped.
 */
async function scanAndWarn(root: string, mode: ScanMode, page?: Page | null): Promise<boolean> {
  try {
    if (isFormerRoot(root) || (mode === 'delta' && !(await pathExists(root, WAKE_LIMIT_MS)))) return false;
    const failed = await scanRoot(root, mode);
    if (failed.length > 0) warn(root, mode, failed, page);
  } catch (error) {
    console.error(`[scan] "${root}" could not be scanned:`, error);
    warn(root, mode, [root], page);
  }
  return true;
}

/** Tells a window that deleted files of a root were not looked for, with the offer to scan it. */
export function warnOfSparedRoot(root: string, page: Page): void {
  warn(root, 'delta', [root], page);
}

function warn(folderPath: string, phase: ScanMode, failed: string[], page?: Page | null): void {
  if (!page || isFormerRoot(folderPath)) return;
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
  const payload: ScanWarning = { folderPath, phase, issueCount, deletedFilesSkipped, samplePaths, message };
  sendTo(page, 'onScanWarning', payload);
}
