import path from 'node:path';
import { Worker } from 'node:worker_threads';

// In the built application the thread's script lies beside the main process's, in tests beside this file.
const script = path.join(import.meta.dirname, `listingReader${path.extname(import.meta.filename)}`);

let waiting: Worker | undefined;

/** Starts the first thread early, so that it loads its code while the main process is still loading. */
export function startListingThread(): void {
  waiting = new Worker(script);
  // A thread that has failed can't be taken. `takeListingThread` then starts another.
  waiting.on('error', () => {
    waiting = undefined;
  });
}

/** Answers a thread that reads the listing as soon as it gets a message of the type `Reading`. */
export function takeListingThread(): Worker {
  const thread = waiting ?? new Worker(script);
  waiting = undefined;
  return thread;
}
