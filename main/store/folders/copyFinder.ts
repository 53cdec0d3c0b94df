// The thread that looks for copies of the photos of a root: with a hundred thousand photos, that takes seconds.
import { setTimeout as wait } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import { chunk } from 'es-toolkit';
import { setUserDataFolder } from '../../userDataFolder.ts';
import { withCacheForReading } from '../open.ts';
import { findCopiesOfRoot, getUnreadCopiesOfRoot } from './copies.ts';

export interface Search {
  userData: string;
  root: string;
  withGone: boolean;
  /** Originals, each with its copy, or files that could be copies but have not been read yet. */
  wanted: keyof Found;
}

export interface Found {
  copies: [filePath: string, copyPath: string];
  unread: string;
}

/**
 * They are sent in batches, with a pause after each. Otherwise all would arrive in one turn of the main process's
 * event loop, and block it.
 */
const BATCH_SIZE = 2000;
const PAUSE_MS = 5;

const { userData, root, withGone, wanted }: Search = workerData;
setUserDataFolder(userData);
const found: Found[keyof Found][] = withCacheForReading(() =>
  wanted === 'copies' ? [...findCopiesOfRoot(root, { withGone })] : getUnreadCopiesOfRoot(root, { withGone }),
);
for (const some of chunk(found, BATCH_SIZE)) {
  parentPort?.postMessage(some);
  await wait(PAUSE_MS);
}
