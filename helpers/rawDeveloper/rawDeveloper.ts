// A process of its own, which a damaged file may bring down: it develops the RAW files that it is sent, one at a time,
// into KVR16 files. Its threads begin in this file too.
import { once } from 'node:events';
import { isMainThread, parentPort, Worker } from 'node:worker_threads';
import { develop } from './develop.ts';
import type { DeveloperAnswer, DevelopOrder } from './messages.ts';
import { type Work, work } from './work.ts';

/** They keep the memory of their libraries: the system can take longer to provide new memory than LibRaw to fill it. */
const idleThreads: Worker[] = [];

if (isMainThread) {
  process.on('message', async (order: DevelopOrder) => process.send?.(await answerTo(order)));
  process.on('disconnect', () => process.exit());
} else {
  parentPort?.on('message', async ({ name, order }: { name: keyof Work; order: never }) =>
    parentPort?.postMessage(await work[name](order)),
  );
}

async function answerTo(order: DevelopOrder): Promise<DeveloperAnswer> {
  const answer = await develop(order, {
    unpackPieces: (pieces) => onOtherThread('unpackPieces', pieces),
    developStrip: (strip) => onOtherThread('developStrip', strip),
  });
  return { ...answer, memoryBytes: process.memoryUsage.rss() };
}

async function onOtherThread(name: keyof Work, order: object) {
  const thread = idleThreads.pop() ?? new Worker(import.meta.filename);
  thread.postMessage({ name, order });
  const [answer] = await once(thread, 'message');
  idleThreads.push(thread);
  return answer;
}
