import type { TrashEntry } from '../../../common/library/trash.ts';
import { type DialogFile, showAlert, showConfirm } from '../../dialogs/index.ts';
import { startScan, trashEntryToFileEntry, useFileStore } from '../../state/index.ts';
import { changeTrash, countHidden, explain, hiddenFilesNote } from './changeTrash.ts';

const REASONS = {
  offline: 'folder.offline',
  otherDisk: 'trash.otherDisk',
  taken: 'trash.placeTaken',
} as const;

/** Brings files back to where they were. */
export async function restore(entries: readonly TrashEntry[]): Promise<void> {
  const isWanted = await showConfirm({
    text: (t) => t('trash.restoreConfirm', { count: entries.length }),
    files: entries.map(trashEntryToFileEntry),
    note: (t) => hiddenFilesNote(t, countHidden(entries)),
    action: 'file.restore',
  });
  if (!isWanted) return;

  const { restoredCount, failedEntries, reasons, causes } = await changeTrash(
    'file.restore',
    entries.length,
    () => window.vexaAPI.trashRestore(entries.map(({ id }) => id)),
  );
  if (restoredCount > 0) readRestored();

  const failedIds = new Set(failedEntries);
  const failed = entries.filter(({ id }) => failedIds.has(id));
  const files = failed.map((entry) => {
    const reason = reasons?.[entry.id];
    return { ...trashEntryToFileEntry(entry), reason: reason && REASONS[reason] };
  });
  if (files.length > 0) await reportFailedFiles(files, causes);
}

/** Scans the library, which reads again what the window forgot when the files left the library. */
function readRestored(): void {
  const { currentFolders } = useFileStore.getState();
  if (currentFolders.length > 0) startScan(currentFolders, 'delta');
}

/** The message suggests a likely cause when a file failed for an unknown reason. */
function reportFailedFiles(files: readonly DialogFile[], causes: readonly string[] = []): Promise<void> {
  return showAlert({
    text(t) {
      const [failure = '', ...guess] = t('trash.restoreFailed', { count: files.length }).split('\n');
      return causes.length > 0 || files.every(({ reason }) => reason)
        ? failure
        : [failure, ...guess].join('\n');
    },
    files,
    note: (t) => [explain(causes), t('trash.dragOut')].join('\n').trim(),
  });
}
