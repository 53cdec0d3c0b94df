import { once } from 'node:events';
import path from 'node:path';
import type { Worker } from 'node:worker_threads';
import type { PackedMarks } from '../../common/library/libraryLoad.ts';
import type { Json } from '../../common/library/packedManifest.ts';
import {
  countChanges,
  getDbPath,
  getThumbnailDir,
  type PackedFiles,
  type Reading,
  readMarksInThread,
  takeListingThread,
} from '../store/index.ts';

/** All listed files and all marks, as they were when the reading began. */
export interface Listing {
  /** Each step answers what was read since the last step. */
  files: AsyncIterable<PackedFiles[]> | Iterable<PackedFiles[]>;
  /** A `PackedMarks`. */
  marks: Promise<Json>;
}

const NO_MARKS: PackedMarks = { ratings: {}, colorLabels: {}, customTags: {} };
export const NOTHING_LISTED: Listing = {
  files: [],
  marks: Promise.resolve(new TextEncoder().encode(JSON.stringify(NO_MARKS))),
};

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

/** Reads in threads of their own, which begin at once, since the reading takes up to a second. */
function readListing(): Listing {
  const marks = readMarksInThread();
  // A failure is thrown where the marks are awaited. This line only keeps it from counting as unhandled.
  marks.catch(() => {});
  const thread = takeListingThread();
  thread.postMessage({
    library: getDbPath(),
    thumbnailFolder: getThumbnailDir() + path.sep,
  } satisfies Reading);
  return { files: partsFrom(thread), marks };
}

function partsFrom(thread: Worker): Listing['files'] {
  const parts: PackedFiles[] = [];
  thread.on('message', (part) => void parts.push(part));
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
