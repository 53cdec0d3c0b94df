import type { Translate } from '../../i18n/index.ts';
import { type FilterState, NOTHING_SELECTED, useFileStore } from '../../state/index.ts';

export const showPendingFiles = () => showOnly({ metadataState: ['pending'], acquisitionState: [] });
export const showMissingFiles = () => showOnly({ metadataState: [], acquisitionState: ['missing'] });

/** The file that is being exported is finished first. */
export function cancelExport(t: Translate): void {
  if (window.confirm(t('status.cancelExportConfirm'))) useFileStore.getState().cancelExportQueue();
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
