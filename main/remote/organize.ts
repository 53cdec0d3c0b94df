/*
 * Organizes photos when a phone asks, and keeps the phones informed of the beginning and the end.
 * Requests that overlap share one run. A run previews, transfers, scans the changed folders and
 * then queues thumbnails, in that order, since each step works on what the one before has left. A
 * failure is broadcast and also thrown to those who asked.
 */
import { mainPage } from '../../bridge/main/index.ts';
import { messageOf } from '../../common/base/errors.ts';
import { hasPathPrefix } from '../../common/base/paths.ts';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import { isOrganizeConfigured } from '../../common/organize/organizeSettings.ts';
import { changedOrganizeDestPaths, changedOrganizeSourcePaths } from '../../common/organize/transfer.ts';
import type { RemoteOrganizeResult } from '../../common/remote/messages.ts';
import {
  applyOrganize,
  loadOrganizeSettings,
  previewOrganize,
  scanTargetsForChangedPaths,
} from '../organize/index.ts';
import { scanFoldersDeltaFromMain } from '../scan/index.ts';
import { broadcastRemoteJson, type Phone } from './phones.ts';
import { queueRemoteThumbnails, REMOTE_THUMB_PREWARM_LIMIT } from './pictures/thumbnails.ts';

const inFlight = new SingleFlight<RemoteOrganizeResult>();
let isOrganizing = false;

/** For a phone that connects during a run. */
export const tellOfOrganizing = (phone: Phone) => isOrganizing && phone.send({ type: 'organize-begin' });

/** Organizes by the desktop's settings. Who asks during a run gets that run's result. */
export function runRemoteOrganize(): Promise<RemoteOrganizeResult> {
  return inFlight.run('organize', async () => {
    broadcastRemoteJson({ type: 'organize-begin' });
    // Nothing is awaited between the broadcast and this, so no phone can connect in between and
    // miss the beginning.
    isOrganizing = true;
    try {
      const result = await performRemoteOrganizeRun();
      broadcastRemoteJson({ type: 'organize-complete', result });
      return result;
    } catch (error) {
      broadcastRemoteJson({ type: 'organize-error', error: messageOf(error) });
      throw error;
    } finally {
      // Also after a failure, or phones that connect later would hear of a run that is over.
      isOrganizing = false;
    }
  });
}

async function performRemoteOrganizeRun(): Promise<RemoteOrganizeResult> {
  const settings = loadOrganizeSettings();
  if (!isOrganizeConfigured(settings)) throw new Error('Organize settings are not configured');
  const { items, summary, errors: previewErrors } = await previewOrganize(settings);
  // Errors of the preview end the run only if nothing is left to transfer. Otherwise they go into
  // the result as `previewErrors`.
  if (items.length === 0 && previewErrors.length > 0) throw new Error(previewErrors.join('\n'));

  const transfer = await applyOrganize(items);
  const written = changedOrganizeDestPaths(items);
  const scannedFolders = scanTargetsForChangedPaths([...changedOrganizeSourcePaths(items), ...written]);
  if (scannedFolders.length > 0) await scanFoldersDeltaFromMain(scannedFolders, mainPage());

  // Only files in folders that were just scanned, and no more than the limit. `thumbnailQueued`
  // counts what was handed over, not what has been made.
  const toWarm = written
    .filter((filePath) => scannedFolders.some((folder) => hasPathPrefix(filePath, folder)))
    .slice(0, REMOTE_THUMB_PREWARM_LIMIT);
  queueRemoteThumbnails(toWarm);
  return {
    ok: true,
    previewCount: items.length,
    previewErrors,
    ...transfer,
    pendingLocalFiles: summary.pendingLocalFiles,
    scannedFolders,
    thumbnailQueued: toWarm.length,
  };
}
