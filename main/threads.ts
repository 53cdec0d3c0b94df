import { availableParallelism } from 'node:os';

/** How many threads may wait in each line of a disk: enough to keep a fast disk, and each core, busy with pictures. */
export const THREADS_PER_LINE = Math.max(4, Math.ceil(availableParallelism() / 2));

/**
 * All threads for files and pictures. Most of them wait for disks, and a share that has stopped answering keeps those
 * that have asked it. How many pictures are decoded at a time is limited where they are decoded.
 */
export const THREADS = 16 * THREADS_PER_LINE;
