import { availableParallelism } from 'node:os';

/** So many threads may wait for one disk at a time. They keep a fast disk busy, and each core with a picture from it. */
export const THREADS_PER_DISK = Math.max(8, availableParallelism());

/**
 * All threads for files and pictures. Most of them wait for disks, and a share that has stopped answering keeps its own. How
 * many pictures are decoded at a time is for those who decode them.
 */
export const THREADS = 8 * THREADS_PER_DISK;
