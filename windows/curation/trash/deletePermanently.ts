import type { TrashEntry } from '../../../common/library/trash.ts';
import { type DialogText, showAlert, showConfirm } from '../../dialogs/index.ts';
import { trashEntryToFileEntry, useFileStore } from '../../state/index.ts';
import { changeTrash, countHidden, hiddenFilesNote } from './changeTrash.ts';

/**
 * Deletes files from the trash: those that the user was asked about, whatever has come there since. Answers whether
 * the user agreed.
 */
export async function deletePermanently(
  entries: readonly TrashEntry[],
  question: DialogText = (t) => t('trash.permanentConfirm', { count: entries.length }),
): Promise<boolean> {
  const isWanted = await showConfirm({
    text: question,
    files: entries.map(trashEntryToFileEntry),
    note: (t) => hiddenFilesNote(t, countHidden(entries)),
    action: 'file.permanentDelete',
    isIrreversible: true,
  });
  if (!isWanted) return false;

  const ids = new Set(entries.map(({ id }) => id));
  await changeTrash('file.permanentDelete', ids.size, () =>
    window.vexaAPI.trashPermanentDelete('displayed', [...ids]),
  );
  const left = useFileStore.getState().trashEntries.filter(({ id }) => ids.has(id));
  if (left.length > 0)
    await showAlert({
      text: (t) => t('file.failedCount', { count: left.length }),
      files: left.map(trashEntryToFileEntry),
    });
  return true;
}
