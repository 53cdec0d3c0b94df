import type { TrashEntry } from '../../../common/trash.ts';
import { ask, tell } from '../../messages/index.ts';
import { startScan, trashEntryToFileEntry, useFileStore } from '../../state/index.ts';
import { changeTrash } from './changeTrash.ts';
import { whyNotRestored } from './whyNotRestored.ts';

type Entries = readonly TrashEntry[];

/** Brings files back to where they were. */
export async function restore(entries: Entries): Promise<void> {
  const isWanted = await ask({
    text: (t) => t('trash.restoreConfirm', { count: entries.length }),
    files: entries.map(trashEntryToFileEntry),
    action: 'file.restore',
  });
  if (!isWanted) return;

  const { restoredCount, failedEntries } = await changeTrash('file.restore', entries.length, () =>
    window.vexaAPI.trashRestore(entries.map(({ id }) => id)),
  );
  if (restoredCount > 0) readRestored();
  if (failedEntries.length > 0) await tellOfFailed(entries, new Set(failedEntries));
}

/** What the window forgot of the files when they left the library is read again after a scan. */
function readRestored(): void {
  const { currentFolders } = useFileStore.getState();
  if (currentFolders.length > 0) startScan(currentFolders, 'delta');
}

function tellOfFailed(entries: Entries, failedIds: ReadonlySet<number>): Promise<unknown> {
  const { failed = [], restored = [] } = Object.groupBy(entries, ({ id }) =>
    failedIds.has(id) ? 'failed' : 'restored',
  );
  const library = useFileStore.getState();
  const takenPaths = new Set(restored.map(({ originalPath }) => originalPath));
  const files = failed.map((entry) => ({
    ...trashEntryToFileEntry(entry),
    reason: whyNotRestored(entry, library, takenPaths),
  }));
  return tell({
    text(t) {
      const [failure = '', ...guess] = t('trash.restoreFailed', { count: failed.length }).split('\n');
      return files.every(({ reason }) => reason) ? failure : [failure, ...guess].join('\n');
    },
    files,
  });
}
