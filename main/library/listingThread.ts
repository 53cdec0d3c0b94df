import path from 'node:path';
import { Worker } from 'node:worker_threads';

// In the built application the thread's script lies beside the main process's, in tests beside this file.
const script = path.join(import.meta.dirname, `listingReader${path.extname(import.meta.filename)}`);

let waiting: Worker | undefined;

/** Has the first thread load its code while the main process still loads its own. */
export function startListingThread(): void {
  waiting = new Worker(script);
}

/** A thread that reads the listing once it is sent what `listingReader.ts` needs to know. */
export function takeListingThread(): Worker {
  const thread = waiting ?? new Worker(script);
  waiting = undefined;
  return thread;
}
