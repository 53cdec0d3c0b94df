import { showConfirm } from '../../dialogs/index.ts';
import { type FilterState, NOTHING_SELECTED, useFileStore } from '../../state/index.ts';

export const showPendingFiles = () => showOnly({ metadataState: ['pending'], acquisitionState: [] });
export const showMissingFiles = () => showOnly({ metadataState: [], acquisitionState: ['missing'] });

export const stopDrawingEdits = () => useFileStore.setState({ drawnEdits: null });

/** Empties the export queue once the user agrees. The file that is being exported is still finished. */
export async function cancelExport(): Promise<void> {
  const isWanted = await showConfirm({
    text: (t) => t('status.cancelExportConfirm'),
    action: 'edit.ok',
    cancelLabel: 'common.close',
  });
  const { exportQueueProcessing, cancelExportQueue } = useFileStore.getState();
  if (isWanted && exportQueueProcessing) cancelExportQueue();
}

/** Looks through all folders for files in a certain state. All other filters stay. */
function showOnly(filters: Pick<FilterState, 'metadataState' | 'acquisitionState'>): void {
  useFileStore.setState((state) => ({
    trashMode: false,
    activeTrashUnit: null,
    activeTrashDate: null,
    activeFolder: null,
    ...NOTHING_SELECTED,
    filters: { ...state.filters, ...filters },
  }));
}
