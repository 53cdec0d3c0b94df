import { watch } from 'node:fs';
import { debounce, Mutex } from 'es-toolkit';
import { broadcastAll, livePages, mainPage, type Page } from '../../bridge/main/index.ts';
import { withLock } from '../../common/base/withLock.ts';
import { getPersistedFolders } from '../store/index.ts';
import { onDiskState, pathExists, volumeSystem, WAKE_LIMIT_MS } from '../volumes/index.ts';
import { type RootState, settleRoots } from './settleRoots.ts';

const FIRST_CHECK_MS = 3_000;
const INTERVAL_MS = 30_000;
/** One mount or eject changes the folder of volumes several times. */
const MOUNT_DEBOUNCE_MS = 1_500;
/** A window doesn't wait longer for its library; what is found later reaches it as an event. */
const LOAD_LIMIT_MS = 2_000;

/** The states that the windows know, by root. */
const reported = new Map<string, boolean>();
/** Pages that have asked for the library: from then on they hear what is reported. */
const listening = new WeakSet<Page>();
let stop: (() => void) | undefined;
/** Has the roots checked soon, for a main window that loads the library after the first check, as after a reload. */
let checkSoon: (() => void) | undefined;

/**
 * Has windows hear soon of all roots within reach, which they then scan. Call this when the photos of one have left the
 * windows, and others are at their paths. A scan of that root alone would miss photos that were moved to another one.
 */
export function reportRootsAgain(): void {
  reported.clear();
  checkSoon?.();
}

/** The roots as a window needs them to load the library: settled, in the user's order. */
export async function rootsForLoad(page: Page): Promise<RootState[]> {
  listening.add(page);
  if (page.kind === 'main') reportRootsAgain();
  const roots = await settleRoots(LOAD_LIMIT_MS);
  return roots.map(({ folderPath, isOnline = false }) => ({ folderPath, isOnline }));
}

/** Reports to the windows which roots are within reach: soon, and then whenever one comes or goes. */
export function startVolumeWatcher(): void {
  if (stop) return;
  const stopping = new AbortController();
  const { signal } = stopping;
  const mutex = new Mutex();
  const check = () => {
    withLock(mutex, () => reportChanges(signal)).catch((error) => console.error('[volumes]', error));
  };

  let first = setTimeout(() => {
    check();
    checkSoon = () => {
      clearTimeout(first);
      first = setTimeout(check, FIRST_CHECK_MS);
    };
  }, FIRST_CHECK_MS);
  const regular = setInterval(check, INTERVAL_MS);
  const checkAfterChange = debounce(check, MOUNT_DEBOUNCE_MS, { signal });
  watchMounts(signal, checkAfterChange);
  const ignoreDisks = onDiskState(checkAfterChange);

  stop = () => {
    stopping.abort();
    clearTimeout(first);
    clearInterval(regular);
    ignoreDisks();
    checkSoon = undefined;
    reported.clear();
  };
}

export function stopVolumeWatcher(): void {
  stop?.();
  stop = undefined;
}

/** A root that was followed is reported under its new path, after the windows have heard of the move. */
async function reportChanges(stopping: AbortSignal): Promise<void> {
  const isWanted = () => !stopping.aborted && livePages().length > 0;
  if (!isWanted() || getPersistedFolders().length === 0) return;
  const roots = await settleRoots();
  if (!isWanted()) return;

  const paths = new Set(roots.map(({ folderPath }) => folderPath));
  for (const folderPath of reported.keys()) if (!paths.has(folderPath)) reported.delete(folderPath);
  const reportWhenAwake = async (folderPath: string) => {
    const isOnline = (await pathExists(folderPath, WAKE_LIMIT_MS)) === true;
    if (isWanted()) report({ folderPath, isOnline });
  };
  for (const root of roots) {
    // Not awaited: a dead share must not hold up the other roots, nor the next check.
    if (root.isOnline === undefined) void reportWhenAwake(root.folderPath);
    else report(root);
  }
}

function report(root: RootState): void {
  if (reported.get(root.folderPath) !== root.isOnline) broadcastAll('onVolumeStatusChanged', root);
  const main = mainPage();
  if (!main || listening.has(main)) reported.set(root.folderPath, root.isOnline);
  else reported.delete(root.folderPath);
}

/** Only macOS has a folder that shows when a volume comes or goes. */
function watchMounts(signal: AbortSignal, react: () => void): void {
  const { platform, volumesFolder } = volumeSystem();
  if (platform !== 'darwin') return;
  const failed = (error: unknown) => console.error('[volumes] mounts are noticed late:', error);
  try {
    watch(volumesFolder, { signal }, react).on('error', failed);
  } catch (error) {
    failed(error);
  }
}
