import { sumBy, uniq } from 'es-toolkit';
import { createStore } from 'zustand/vanilla';
import type { TrashEntry } from '../../../common/library/trash.ts';
import { type LabelKey, plainReason, type Translate } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';

/** A move, restore or deletion that the main process is carrying out. */
export interface TrashOperation {
  name: LabelKey;
  fileCount: number;
}

/** The operations that are under way or wait. The main process runs them one after the other, in this order. */
export const trashOperations = createStore<readonly TrashOperation[]>(() => []);

/** Says in the user's language why files could not be moved. */
export const explain = (causes: readonly string[]) => uniq(causes.map(plainReason)).join('\n');

/** Says how many hidden files go where the shown ones go. */
export const hiddenFilesNote = (t: Translate, count: number) =>
  count > 0 ? t('trash.hiddenFiles', { count }) : '';

export const countHidden = (entries: readonly TrashEntry[]) =>
  sumBy(entries, ({ hiddenCount = 0 }) => hiddenCount);

/** Shows an operation's progress until it is done. */
export async function withProgress<Answer>(
  name: LabelKey,
  fileCount: number,
  work: Promise<Answer>,
): Promise<Answer> {
  const operation = { name, fileCount };
  trashOperations.setState((all) => [...all, operation], true);
  try {
    return await work;
  } finally {
    trashOperations.setState((all) => all.filter((other) => other !== operation), true);
  }
}

/**
 * Shows a change's progress, then reloads the trash: even a failure may have changed it. The player closes first, since
 * Windows doesn't delete a clip that is being read, and the player's arrow keys lead nowhere from a clip that is gone. It
 * closes whatever it shows: only the window that has opened it knows.
 */
export async function changeTrash<Answer>(
  name: LabelKey,
  fileCount: number,
  change: () => Promise<Answer>,
): Promise<Answer> {
  try {
    const closing = useFileStore.getState().closeVideoPlayer();
    return await withProgress(name, fileCount, closing.then(change));
  } finally {
    await useFileStore.getState().loadTrashData();
  }
}
