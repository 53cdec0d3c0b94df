// The thread that reads the listing. It ends by itself, and its connection to the library with it. It starts while the
// application is busiest, so it must load little code.
import { parentPort } from 'node:worker_threads';
import { setConnection } from '../connection.ts';
import { openForReading } from '../openForReading.ts';
import { type PackedFiles, readPackedFiles } from './packedFiles.ts';

export interface Reading {
  /** The library's file. */
  library: string;
  /** Ends with a separator. */
  thumbnailFolder: string;
}

parentPort?.once('message', ({ library, thumbnailFolder }: Reading) => {
  setConnection(openForReading(library));
  for (const files of readPackedFiles(thumbnailFolder)) {
    // The bytes are transferred, not copied.
    const columns = Object.values(files.columns).map(({ buffer }) => buffer);
    parentPort?.postMessage(files satisfies PackedFiles, columns);
  }
});
