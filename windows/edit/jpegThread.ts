import type { JpegEncoder } from './jpegEncoder.ts';
import type { JpegAnswer, JpegStep } from './jpegWorker.ts';

/**
 * An encoder beside the page, for large pictures: in the page, one of 45 megapixels would hold up the user again and
 * again. Each encode must have ended before the next.
 */
export function startJpegThread(): JpegEncoder & Disposable {
  const worker = new Worker(new URL('./jpegWorker.ts', import.meta.url), { type: 'module' });
  const death = Promise.withResolvers<never>();
  death.promise.catch(() => {});
  worker.onerror = ({ message }) =>
    death.reject(new Error(message || 'The JPEG encoder could not be started'));

  const send = (step: JpegStep, transfer: Transferable[] = []) => worker.postMessage(step, transfer);
  return {
    begin: (size) => send({ size }),
    put: (strip, rgba) => send({ strip, rgba }, [rgba.buffer]),
    encode(quality) {
      const answer = Promise.withResolvers<Uint8Array<ArrayBuffer>>();
      worker.onmessage = ({ data }: MessageEvent<JpegAnswer>) =>
        'bytes' in data ? answer.resolve(data.bytes) : answer.reject(data.failure);
      send({ quality });
      return Promise.race([answer.promise, death.promise]);
    },
    [Symbol.dispose]: () => worker.terminate(),
  };
}
