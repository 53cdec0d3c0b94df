import { readdir } from 'node:fs/promises';
import path from 'node:path';
import { Mutex } from 'es-toolkit';
import { broadcastAll, type Page, sendTo } from '../../bridge/main/index.ts';
import { hasErrorCode } from '../../common/base/errors.ts';
import { withLock } from '../../common/base/withLock.ts';
import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import type { ScanCompleteEvent, ScanMode, ScanWarning } from '../../common/library/scan.ts';
import { analyzeAfterScan } from '../ai/index.ts';
import { bringMarksAlong } from '../folders/index.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import { pauseSyncDuringScan, pushPendingSync, resumeSyncAfterScan } from '../icloud/index.ts';
import { isFormerRoot } from '../store/index.ts';
import { askDisk, pathExists, untilDiskIsSlow, volumeSystem, WAKE_LIMIT_MS } from '../volumes/index.ts';
import { scanRoot, takeOutMissing } from './scanRoot.ts';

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

type RootsScanned = (roots: string[]) => void;

const listeners: RootsScanned[] = [];

/** Calls the listener after each scan, with the roots that were there. */
export function onRootsScanned(listener: RootsScanned): void {
  listeners.push(listener);
}

async function scan(folderPaths: string[], mode: ScanMode, page?: Page | null): Promise<ScanCompleteEvent> {
  pauseSyncDuringScan();
  const wereThere = await Promise.all(folderPaths.map((root) => enqueueScan(root, mode, page)));
  resumeSyncAfterScan();
  const roots = folderPaths.filter((_root, index) => wereThere[index]);
  if (roots.length === 0) for (const root of folderPaths) await warnOfUnread(root, mode, [root], page);
  const scanned: ScanCompleteEvent = { folderPaths, mode };
  broadcastAll('onScanComplete', scanned);
  for (const listener of listeners) listener(roots);
  void pushPendingSync();
  if (page) analyzeAfterScan(page);
  return scanned;
}

/** How many unread paths a warning names. */
const SAMPLES = 3;
/** A dead share may never answer. */
const LIST_LIMIT_MS = 2_000;

const scanMutex = new Mutex();
const waiting = new Map<string, Promise<boolean>>();

/** Scans a root once it is its turn. If the root is waiting for the same scan already, there is no second one. */
function enqueueScan(root: string, mode: ScanMode, page?: Page | null): Promise<boolean> {
  const key = `${mode} ${root}`;
  const asked = waiting.get(key);
  if (asked) return asked;
  const scanned = scanAndWarn(root, mode, page, () => waiting.delete(key));
  waiting.set(key, scanned);
  return scanned;
}

/**
 * Never rejects: whatever happens to one root, the others are scanned and the windows get the event. False when the root
 * was skipped.
 */
async function scanAndWarn(
  root: string,
  mode: ScanMode,
  page: Page | null | undefined,
  onBegin: () => void,
): Promise<boolean> {
  try {
    const listing = await inTurn(root, async () => {
      onBegin();
      if (isFormerRoot(root) || (mode === 'delta' && !(await pathExists(root, WAKE_LIMIT_MS)))) return null;
      return scanRoot(root, mode);
    });
    if (!listing) return false;
    // Each step waits until the other roots have done the one before. A missing photo may have been moved to another root,
    // and its marks then follow it. When a photo and its backup were both renamed, each keeps its own marks.
    const unread = await inTurn(root, () => takeOutMissing(root, mode, listing));
    await inTurn(root, () => bringMarksAlong(root, [...listing.added, ...listing.changed]));
    if (unread.length > 0) await warnOfUnread(root, mode, unread, page);
    else if (listing.refused.length > 0) await warnOfUnread(root, mode, listing.refused, page, true);
  } catch (error) {
    console.error(`[scan] "${root}" could not be scanned:`, error);
    await warnOfUnread(root, mode, [root], page);
  }
  return true;
}

/**
 * Does one piece of work after the other, in the order in which they were asked for. If a disk doesn't answer, the next
 * one begins all the same.
 */
async function inTurn<Result>(root: string, work: () => Promise<Result>): Promise<Result> {
  const { working } = await withLock(scanMutex, async () => {
    const working = work();
    await untilDiskIsSlow(root, working);
    return { working };
  });
  return working;
}

/** Tells a window that deleted files of a root were not looked for, with the offer to scan it. */
export function warnOfSparedRoot(root: string, page: Page): void {
  warn(root, 'delta', [root], page);
}

async function warnOfUnread(
  root: string,
  mode: ScanMode,
  failed: string[],
  page?: Page | null,
  isReminder?: boolean,
) {
  const refused = await withTimeLimit(
    LIST_LIMIT_MS,
    Promise.all(failed.slice(0, SAMPLES).map(isRefusedByMac)),
  );
  warn(root, mode, failed, page, { isRefused: refused?.includes(true), isReminder });
}

/** Whether the user has forbidden us a folder when macOS asked. The folder is there then, but can't be listed. */
async function isRefusedByMac(folder: string): Promise<boolean> {
  if (volumeSystem().platform !== 'darwin') return false;
  return askDisk(folder, () => readdir(folder)).then(
    () => false,
    (error) => hasErrorCode(error, 'EPERM'),
  );
}

function warn(
  folderPath: string,
  phase: ScanMode,
  failed: string[],
  page?: Page | null,
  kind: Pick<ScanWarning, 'isRefused' | 'isReminder'> = {},
): void {
  if (!page || isFormerRoot(folderPath)) return;
  const { fullScan, deltaScan, warning } = getCurrentMainMessages().scanner;
  const issueCount = failed.length;
  const deletedFilesSkipped = phase === 'delta' && !kind.isReminder;
  const message = warning({
    folderName: path.basename(folderPath) || folderPath,
    scanLabel: phase === 'full' ? fullScan : deltaScan,
    issueCount,
    deletedFilesSkipped,
  });
  const samplePaths = failed.slice(0, SAMPLES);
  const payload: ScanWarning = {
    folderPath,
    phase,
    issueCount,
    deletedFilesSkipped,
    samplePaths,
    message,
    ...kind,
  };
  sendTo(page, 'onScanWarning', payload);
}
