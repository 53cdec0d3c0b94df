import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { TrashEntry } from '../../../common/library/trash.ts';
import type { CommandContext } from '../../commands/index.ts';
import type { FileStore } from '../../state/index.ts';

type Chosen<Field extends keyof FileStore> = Pick<CommandContext, 'targets'> & {
  store: Pick<FileStore, Field>;
};

export interface ChosenFiles {
  withinReach: readonly FileEntry[];
  /** On disks that aren't there: nothing can be done with them now. */
  offline: readonly FileEntry[];
}

/** The files of the library among the targets. Edit variants are none: they go where their photo goes. */
export function chosenFiles({ store, targets }: Chosen<'files'>): ChosenFiles {
  const chosen = new Set(targets);
  const files = store.files.filter(({ filePath }) => chosen.has(filePath));
  return {
    withinReach: files.filter(({ isOffline }) => !isOffline),
    offline: files.filter(({ isOffline }) => isOffline),
  };
}

/** The same in the trash, whose files lie in a place of its own. */
export function chosenEntries({ store, targets }: Chosen<'trashEntries'>): TrashEntry[] {
  const chosen = new Set(targets);
  return store.trashEntries.filter(({ trashPath }) => chosen.has(trashPath));
}
