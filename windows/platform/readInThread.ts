import type { ReadBytes } from './readBytes.ts';
import type { ReadingAnswer, ReadingOrder } from './readingThread.ts';

/**
 * Leaves the page free for other work meanwhile. A thread has to be started for that, so whoever waits for the bytes
 * has them a little later.
 */
export const readInThread: ReadBytes = async (address, byteLength, signal) => {
  signal?.throwIfAborted();
  const thread = new Worker(new URL('./readingThread.ts', import.meta.url), { type: 'module' });
  const { promise, resolve, reject } = Promise.withResolvers<Uint8Array<ArrayBuffer>>();
  thread.onmessage = ({ data }: MessageEvent<ReadingAnswer>) =>
    'bytes' in data ? resolve(data.bytes) : reject(data.failure);
  thread.onerror = ({ message }) => reject(new Error(message || 'The thread could not be started'));
  signal?.addEventListener('abort', () => reject(signal.reason));
  thread.postMessage({ address, byteLength } satisfies ReadingOrder);
  return promise.finally(() => thread.terminate());
};
