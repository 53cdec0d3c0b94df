import type { ReadBytes } from './readBytes.ts';
import type { ReadingAnswer, ReadingOrder } from './readingThread.ts';

/**
 * Reads the bytes in a thread, so that the page is free for other work. They arrive a little later, since the thread
 * must be started first.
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
