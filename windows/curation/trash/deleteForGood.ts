import type { TrashEntry } from '../../../common/trash.ts';
import { trashEntryToFileEntry, useFileStore } from '../../state/index.ts';
import { changeTrash } from './changeTrash.ts';
import { ask, tell } from './messages.ts';

/** Deletes files from the trash: those that the user was asked about, whatever has come there since. */
export async function deleteForGood(entries: readonly TrashEntry[]): Promise<void> {
  const isWanted = await ask({
    text: (t) => t('trash.permanentConfirm', { count: entries.length }),
    files: entries.map(trashEntryToFileEntry),
    action: 'file.permanentDelete',
    isForGood: true,
  });
  if (!isWanted) return;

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
}
