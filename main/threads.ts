import { availableParallelism } from 'node:os';

/** How many threads may wait for one disk at a time: enough to keep a fast disk, and each core, busy with pictures. */
export const THREADS_PER_DISK = Math.max(8, availableParallelism());

/**
 * All threads for files and pictures. Most of them wait for disks, and a share that has stopped answering keeps those
 * that have asked it. How many pictures are decoded at a time is limited where they are decoded.
 */
export const THREADS = 8 * THREADS_PER_DISK;
