import {
  type DisplayFileEntry,
  getCurrentVisibleFiles,
  loadFullRecords,
  useFileStore,
} from '../../state/index.ts';
import { recordOf } from './records.ts';

/** This many files on either side of the selection should have their full metadata loaded. */
const REQUIRED_NEIGHBOURS = 4;
/** When one of those neighbours lacks its full metadata, that of this many files on either side is fetched. */
const PREFETCHED_NEIGHBOURS = 24;

/** Prefetches the stored metadata of a file's neighbours, so that stepping through files is quick. */
export async function loadNeighbours({ filePath }: DisplayFileEntry): Promise<void> {
  const state = useFileStore.getState();
  const visible = getCurrentVisibleFiles(state);
  const index = visible.findIndex((file) => file.filePath === filePath);
  if (index < 0) return;
  const within = (reach: number) => visible.slice(Math.max(0, index - reach), index + reach + 1);
  if (within(REQUIRED_NEIGHBOURS).some((file) => recordOf(state, file)?._partialFromIndex))
    await loadFullRecords(within(PREFETCHED_NEIGHBOURS));
}
