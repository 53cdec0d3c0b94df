import {
  type DisplayFileEntry,
  getCurrentVisibleFiles,
  loadFullRecords,
  useFileStore,
} from '../../state/index.ts';
import { recordOf } from './records.ts';

/** As many files on either side are known in full before they are selected ... */
const NEAR = 4;
/** ... and as many are asked for at a time. */
const AHEAD = 24;

/** Brings what the library has of the files beside one into the store, for whoever goes on from file to file. */
export async function loadNeighbours({ filePath }: DisplayFileEntry): Promise<void> {
  const state = useFileStore.getState();
  const visible = getCurrentVisibleFiles(state);
  const place = visible.findIndex((file) => file.filePath === filePath);
  if (place < 0) return;
  const within = (reach: number) => visible.slice(Math.max(0, place - reach), place + reach + 1);
  if (within(NEAR).some((file) => recordOf(state, file)?._partialFromIndex))
    await loadFullRecords(within(AHEAD));
}
