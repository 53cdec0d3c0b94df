import { setImmediate as nextTurn } from 'node:timers/promises';
import { broadcastAll } from '../../bridge/main/index.ts';
import { lotsOf } from '../../common/base/lotsOf.ts';
import { tellOfMarks } from '../folders/index.ts';
import { getFileEntries } from '../store/index.ts';

/** So many files are told of in one turn of the event loop. */
const LOT = 50;

/** Shows files that are back to the windows, with all that was done with them. */
export async function tellOfReturned(filePaths: readonly string[]): Promise<void> {
  for (const lot of lotsOf(filePaths, LOT)) {
    broadcastAll('onFilesFoundBatch', getFileEntries(lot));
    await nextTurn();
  }
  await tellOfMarks(filePaths);
}
