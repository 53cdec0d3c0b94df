/*
 * Answers what windows ask about the sync. Here both settings are only written as 'false', and the
 * reported state varies only in whether the Mac system is there. A full sync or a purge needs
 * canSync(), while the deletion starts without that check.
 */
import type { ICloudDeleteSummary, ICloudSyncState } from '../../bridge/contract/icloud.ts';
import { handle } from '../../bridge/main/index.ts';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import { macSystem } from '../helperBridge/index.ts';
import { setSetting } from '../store/index.ts';
import { canSync, cloudKitBridge, isDeletingAll } from './cloudKit.ts';
import { deleteICloudData, purgeAndResync } from './emptyCloud.ts';
import { performFullSync, stopPeriodicSync } from './passes.ts';

const syncState = (): ICloudSyncState => ({ enabled: false, available: macSystem() !== null });

const deletion = new SingleFlight<ICloudDeleteSummary>();

export function turnICloudSyncOff(): void {
  setSetting('icloudSync', 'false');
  setSetting('icloudScrubSync', 'false');
}

/** Whatever a window asks for, the sync stays off. */
export function registerICloudIPC(): void {
  handle('getICloudSync', syncState);
  handle('getICloudScrubSync', syncState);
  handle('setICloudSync', () => {
    setSetting('icloudSync', 'false');
    stopPeriodicSync();
    // A running deletion still sends its commands through this helper, so the helper is left alone
    // until then.
    if (!isDeletingAll()) cloudKitBridge.stop();
    return syncState();
  });
  handle('setICloudScrubSync', () => {
    setSetting('icloudScrubSync', 'false');
    return syncState();
  });
  handle('triggerICloudSync', () => runIfPossible(performFullSync));
  handle('purgeICloudData', () => runIfPossible(purgeAndResync));
  // With finally, the settings are switched off even if the deletion rejects.
  handle('deleteICloudData', () => deletion.run('all', () => deleteICloudData().finally(turnICloudSyncOff)));
}

/**
 * True means that the pass was run, not that all went through: performFullSync doesn't reject when
 * a step fails.
 */
async function runIfPossible(pass: () => Promise<void>): Promise<boolean> {
  if (!canSync()) return false;
  await pass();
  return true;
}
