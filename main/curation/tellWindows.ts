import { setImmediate as nextTurn } from 'node:timers/promises';
import { broadcastAll } from '../../bridge/main/index.ts';
import { tellOfMarks } from '../folders/index.ts';
import { listedFiles } from './records.ts';

/** So many files are told of in one turn of the event loop. */
const LOT = 50;

/** Shows files that are back to the windows, with all that was done with them. */
export async function tellOfReturned(filePaths: readonly string[]): Promise<void> {
  for (let start = 0; start < filePaths.length; start += LOT) {
    broadcastAll('onFilesFoundBatch', listedFiles(filePaths.slice(start, start + LOT)));
    await nextTurn();
  }
  await tellOfMarks(filePaths);
}
