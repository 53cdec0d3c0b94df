import { createStore } from 'zustand/vanilla';
import type { LabelKey } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';

/** Something that the main process does with files. */
export interface Work {
  name: LabelKey;
  fileCount: number;
}

/** The main process does one after the other, in this order. */
export const works = createStore<readonly Work[]>(() => []);

/** Shows that something is being done, and afterwards what the trash holds: even a failure may have changed that. */
export async function changeTrash<Answer>(
  name: LabelKey,
  fileCount: number,
  change: () => Promise<Answer>,
): Promise<Answer> {
  const work = { name, fileCount };
  works.setState((all) => [...all, work], true);
  try {
    return await change();
  } finally {
    works.setState((all) => all.filter((other) => other !== work), true);
    await useFileStore.getState().loadTrashData();
  }
}
