// The thread that reads the listing ahead. It ends by itself, and its connection to the library with it.
import { parentPort, workerData } from 'node:worker_threads';
import { openCacheForReading } from '../store/index.ts';
import { setUserDataFolder } from '../userDataFolder.ts';
import { readListing } from './listing.ts';

export interface Reading {
  userData: string;
  showJpegSidecars: boolean;
}

const { userData, showJpegSidecars }: Reading = workerData;
setUserDataFolder(userData);
openCacheForReading();
const listing = readListing(showJpegSidecars);
// The bytes change hands and are not copied.
const columns = Object.values(listing.files.columns).map(({ buffer }) => buffer);
parentPort?.postMessage(listing, columns);
