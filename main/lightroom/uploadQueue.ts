// The files that uploads are not done with. What an ended process leaves here is sent again at the next start.
import { difference } from 'es-toolkit';
import { listOf, stringField } from '../../common/base/record.ts';
import { readJsonSetting, setSetting } from '../store/index.ts';

const QUEUE = 'lightroomUploadQueue';
const paths = listOf(stringField(), { dropsInvalid: true });

/** For each run that is under way, the paths that it is not done with. */
const runs = new Set<string[]>();

export const getPendingUploadQueue = () => [...(paths.parse(readJsonSetting(QUEUE)) ?? [])];

/** The queued files that no run is sending. */
export const getAbandonedUploads = () => difference(getPendingUploadQueue(), [...runs].flat());

function saveUploadQueue(queue: readonly string[]): void {
  setSetting(QUEUE, queue.length > 0 ? JSON.stringify(queue) : '');
}

/**
 * Queues the files of a run. It takes over what an earlier process has left of the paths that it was `given`, also of
 * those that it can't read. What other runs have queued stays.
 */
export function queueRun(given: readonly string[], readable: readonly string[]) {
  const waiting = [...readable];
  runs.add(waiting);
  const running = [...runs].flat();
  saveUploadQueue([...difference(getPendingUploadQueue(), [...given, ...running]), ...running]);
  return {
    removeFromQueue(filePath: string): void {
      const queue = getPendingUploadQueue();
      for (const list of [waiting, queue]) removeFirst(list, filePath);
      saveUploadQueue(queue);
    },
    [Symbol.dispose]: () => void runs.delete(waiting),
  };
}

function removeFirst(list: string[], item: string): void {
  const index = list.indexOf(item);
  if (index >= 0) list.splice(index, 1);
}
