import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { TrashEntry } from '../../../common/library/trash.ts';
import type { CommandContext } from '../../commands/index.ts';
import type { FileStore } from '../../state/index.ts';

type Chosen<Field extends keyof FileStore> = Pick<CommandContext, 'targets'> & {
  store: Pick<FileStore, Field>;
};

export interface ChosenFiles {
  online: readonly FileEntry[];
  /** On disks that aren't there: nothing can be done with them now. */
  offline: readonly FileEntry[];
}

/** The files of the library among the targets. Edit variants are left out: they go where their photo goes. */
export function chosenFiles({ store, targets }: Chosen<'files'>): ChosenFiles {
  const chosen = new Set(targets);
  const files = store.files.filter(({ filePath }) => chosen.has(filePath));
  return {
    online: files.filter(({ isOffline }) => !isOffline),
    offline: files.filter(({ isOffline }) => isOffline),
  };
}

/** The trash entries among the targets. */
export function chosenEntries({ store, targets }: Chosen<'trashEntries'>): TrashEntry[] {
  const chosen = new Set(targets);
  return store.trashEntries.filter(({ trashPath }) => chosen.has(trashPath));
}
