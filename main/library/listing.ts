import { once } from 'node:events';
import type { Worker } from 'node:worker_threads';
import { getShowJpegSidecars } from '../scan/index.ts';
import { countChanges, type PackedFiles } from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import type { Reading } from './listingReader.ts';
import { takeListingThread } from './listingThread.ts';

/**
 * All files that windows list, as they were when the reading began. Each step answers the files that were read since
 * the last step.
 */
export type Listing = AsyncIterable<PackedFiles[]> | Iterable<PackedFiles[]>;

/** How many parts are sent together: some megabytes, which a window takes up while the next parts are being sent. */
const PARTS_AT_A_TIME = 10;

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
  const reading: Reading = { userData: userDataFolder(), showJpegSidecars: getShowJpegSidecars() };
  const thread = takeListingThread();
  thread.postMessage(reading);
  return partsFrom(thread);
}

function partsFrom(thread: Worker): Listing {
  const parts: PackedFiles[] = [];
  thread.on('message', (files) => void parts.push(files));
  const ended = once(thread, 'exit');
  // A failure is thrown below, where the next parts are awaited. This line only keeps it from counting as unhandled.
  ended.catch(() => {});
  return (async function* () {
    for (;;) {
      if (parts.length === 0) await Promise.race([once(thread, 'message'), ended]);
      if (parts.length === 0) return;
      yield parts.splice(0, PARTS_AT_A_TIME);
    }
  })();
}
