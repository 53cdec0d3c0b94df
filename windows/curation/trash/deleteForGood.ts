import type { TrashEntry } from '../../../common/library/trash.ts';
import { ask, type Text, tell } from '../../messages/index.ts';
import { trashEntryToFileEntry, useFileStore } from '../../state/index.ts';
import { changeTrash } from './changeTrash.ts';

/**
 * Deletes files from the trash: those that the user was asked about, whatever has come there since. Answers whether
 * the user agreed.
 */
export async function deleteForGood(
  entries: readonly TrashEntry[],
  question: Text = (t) => t('trash.permanentConfirm', { count: entries.length }),
): Promise<boolean> {
  const isWanted = await ask({
    text: question,
    files: entries.map(trashEntryToFileEntry),
    action: 'file.permanentDelete',
    isForGood: true,
  });
  if (!isWanted) return false;

  const ids = new Set(entries.map(({ id }) => id));
  await changeTrash('file.permanentDelete', ids.size, () =>
    window.vexaAPI.trashPermanentDelete('displayed', [...ids]),
  );
  const left = useFileStore.getState().trashEntries.filter(({ id }) => ids.has(id));
  if (left.length > 0)
    await tell({
      text: (t) => t('file.failedCount', { count: left.length }),
      files: left.map(trashEntryToFileEntry),
    });
  return true;
}
