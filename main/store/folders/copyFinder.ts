// The thread that looks for copies of the photos of a root: with a hundred thousand photos, that takes seconds.
import { setTimeout as wait } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import { chunk } from 'es-toolkit';
import { setUserDataFolder } from '../../userDataFolder.ts';
import { withCacheForReading } from '../open.ts';
import { findCopiesOfRoot } from './copies.ts';

export interface Search {
  userData: string;
  root: string;
  withGone: boolean;
}

/** Some of the originals, each with its copy. */
export type FoundCopies = [filePath: string, copyPath: string][];

/**
 * The copies are sent in batches, with a pause after each. Otherwise all would arrive in one turn of the main process's
 * event loop, and block it.
 */
const BATCH_SIZE = 2000;
const PAUSE_MS = 5;

const { userData, root, withGone }: Search = workerData;
setUserDataFolder(userData);
const copies = withCacheForReading(() => findCopiesOfRoot(root, { withGone }));
for (const some of chunk([...copies], BATCH_SIZE)) {
  parentPort?.postMessage(some satisfies FoundCopies);
  await wait(PAUSE_MS);
}
