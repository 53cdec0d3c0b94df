import { once } from 'node:events';
import path from 'node:path';
import { Worker } from 'node:worker_threads';
import { getShowJpegSidecars } from '../scan/index.ts';
import { countChanges } from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { type Listing, readListing } from './listing.ts';
import type { Reading } from './listingReader.ts';

// Built, the reader lies beside the main process's script, and here beside this file.
const script = path.join(import.meta.dirname, `listingReader${path.extname(import.meta.filename)}`);

let ahead: { changes: number; listing: Promise<Listing | undefined> } | undefined;

/** Begins to read the library for the first window, in the time that its page takes to open. */
export function readLibraryAhead(): void {
  const workerData: Reading = { userData: userDataFolder(), showJpegSidecars: getShowJpegSidecars() };
  ahead = { changes: countChanges(), listing: listingFrom(new Worker(script, { workerData })) };
}

/** The listing as it is now. What was read ahead serves once, and only while nothing has changed since. */
export async function currentListing(): Promise<Listing> {
  const early = ahead?.changes === countChanges() ? ahead.listing : undefined;
  ahead = undefined;
  return (await early) ?? readListing(getShowJpegSidecars());
}

async function listingFrom(reader: Worker): Promise<Listing | undefined> {
  try {
    const [listing] = await once(reader, 'message');
    return listing;
  } catch (error) {
    console.warn('[library] could not be read ahead:', error);
    return undefined;
  }
}
