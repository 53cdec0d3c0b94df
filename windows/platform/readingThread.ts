import { readBytes } from './readBytes.ts';

export interface ReadingOrder {
  address: string;
  byteLength: number;
}

export type ReadingAnswer = { bytes: Uint8Array<ArrayBuffer> } | { failure: unknown };

addEventListener('message', ({ data: { address, byteLength } }: MessageEvent<ReadingOrder>) =>
  readBytes(address, byteLength).then(
    (bytes) => postMessage({ bytes } satisfies ReadingAnswer, { transfer: [bytes.buffer] }),
    (failure) => postMessage({ failure } satisfies ReadingAnswer),
  ),
);
