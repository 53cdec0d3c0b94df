import { on } from 'node:events';
import path from 'node:path';
import { Worker } from 'node:worker_threads';
import { getShowJpegSidecars } from '../scan/index.ts';
import { countChanges, type PackedFiles } from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import type { Reading } from './listingReader.ts';

/** The files that windows list, some at a time, and all as they were when the reading began. */
export type Listing = AsyncIterable<PackedFiles> | Iterable<PackedFiles>;

// In the built application the thread's script lies beside the main process's, in tests beside this file.
const script = path.join(import.meta.dirname, `listingReader${path.extname(import.meta.filename)}`);

let ahead: { changes: number; listing: Listing } | undefined;

/** Begins to read the library for the first window, in the time that its page takes to open. */
export function readLibraryAhead(): void {
  ahead = { changes: countChanges(), listing: readListing() };
}

/** The listing as it is now. What was read ahead serves once, and only while nothing has changed since. */
export function currentListing(): Listing {
  const early = ahead?.changes === countChanges() ? ahead.listing : undefined;
  ahead = undefined;
  return early ?? readListing();
}

/** Reads in a thread of its own, which begins at once, since the reading takes up to a second. */
function readListing(): Listing {
  const workerData: Reading = { userData: userDataFolder(), showJpegSidecars: getShowJpegSidecars() };
  return filesOf(on(new Worker(script, { workerData }), 'message', { close: ['exit'] }));
}

async function* filesOf(messages: ReturnType<typeof on>): AsyncGenerator<PackedFiles> {
  for await (const [files] of messages) yield files;
}
