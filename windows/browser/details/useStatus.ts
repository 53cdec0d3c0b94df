/*
 * Collects what the status display needs into one object, from three kinds of sources: fields of
 * the store, throttled selectors over the store, and events from the main process. The hooks are
 * called inside the returned object, so none of them may become conditional. Event values start as
 * null. The resettable ones go back to null on completion, while the others keep their last value.
 */
import { useShallow } from 'zustand/react/shallow';
import { type FileStore, getMissingCount, useFileStore, useThrottledSelector } from '../../state/index.ts';
import { libraryCounts } from './libraryCounts.ts';
import type { Status } from './statusItems.ts';
import { useResettableSubscriptionState, useSubscriptionState } from './subscriptions.ts';
import { useMovingRoot } from './useMovingRoot.ts';

/**
 * Null unless the queue is being processed, so progress that is still in the store afterwards
 * doesn't count as running.
 */
export const runningExport = ({ exportQueueProcessing, exportQueueProgress }: FileStore) =>
  exportQueueProcessing ? exportQueueProgress : null;

export function useStatus(): Status {
  const { vexaAPI } = window;
  // The selector builds a new object on each call. Without the shallow comparison, each result
  // would count as a change, even when no field differs.
  const ofWindow = useFileStore(
    useShallow((state) => ({
      hasFolders: state.currentFolders.length > 0,
      selected: state.selectedFiles.size,
      isScanning: state.isScanning,
      metadataProgress: state.metadataProgress,
      isCompressing: state.compressing,
      compression: state.compressProgress,
      drawnEdits: state.drawnEdits,
      exported: runningExport(state),
    })),
  );
  // The subscribe functions are passed as they are because they are effect dependencies: an inline
  // wrapper would be new on each render and would end and renew the subscription each time.
  return {
    ...ofWindow,
    movingRoot: useMovingRoot(),
    counts: useThrottledSelector(libraryCounts),
    missing: useThrottledSelector(getMissingCount),
    thumbnailShare: useResettableSubscriptionState(
      vexaAPI.onThumbnailBatchProgress,
      vexaAPI.onThumbnailBatchComplete,
    ),
    regeneration: useResettableSubscriptionState(
      vexaAPI.onRegenerateThumbnailsProgress,
      vexaAPI.onRegenerateThumbnailsComplete,
    ),
    scrub: useResettableSubscriptionState(vexaAPI.onScrubBatchProgress, vexaAPI.onScrubBatchComplete),
    lightroom: useSubscriptionState(vexaAPI.onLightroomUploadProgress, null),
    syncText: useSubscriptionState(vexaAPI.onICloudSyncProgress, null),
    lastSync: useSubscriptionState<number | null>(vexaAPI.onICloudSyncCompleted, null),
  };
}
