// The thread in which folders are walked: there a share that does not answer holds up nothing else.
import { parentPort } from 'node:worker_threads';
import { type WalkResult, type WalkTask, walkFolder } from './walkFolder.ts';

/** What is found, and at the end null. */
export type Message = WalkResult[] | null;

/**
 * Results are sent when a batch is full or the interval has passed, so that the first files appear at once.
 */
const BATCH_SIZE = 1000;
const FLUSH_INTERVAL_MS = 100;

parentPort?.on('message', (task: WalkTask) => {
  let results: WalkResult[] = [];
  let fileCount = 0;
  let flushedAt = performance.now();
  const flush = () => {
    parentPort?.postMessage(results satisfies Message);
    results = [];
    fileCount = 0;
    flushedAt = performance.now();
  };
  walkFolder(task, (result) => {
    results.push(result);
    if ('names' in result) fileCount += result.names.length;
    if (fileCount >= BATCH_SIZE || performance.now() - flushedAt > FLUSH_INTERVAL_MS) flush();
  });
  flush();
  parentPort?.postMessage(null satisfies Message);
});
