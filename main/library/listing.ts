import { once } from 'node:events';
import type { Worker } from 'node:worker_threads';
import { getShowJpegSidecars } from '../scan/index.ts';
import { countChanges, type PackedFiles } from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import type { Reading } from './listingReader.ts';
import { takeListingThread } from './listingThread.ts';

/**
 * The files that windows list, all as they were when the reading began. Each time, it answers those that were read
 * meanwhile.
 */
export type Listing = AsyncIterable<PackedFiles[]> | Iterable<PackedFiles[]>;

/** Some megabytes: a window takes them while the next ones are on their way. */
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
  // Whoever asks for more is told of a failure.
  ended.catch(() => {});
  return (async function* () {
    for (;;) {
      if (parts.length === 0) await Promise.race([once(thread, 'message'), ended]);
      if (parts.length === 0) return;
      yield parts.splice(0, PARTS_AT_A_TIME);
    }
  })();
}
