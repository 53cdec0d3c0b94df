import { availableParallelism } from 'node:os';

/**
 * How many threads may wait in each line of a disk: enough for a fast one, and few enough for a slow one. There, whoever
 * opens a photo waits for what is just being read for thumbnails.
 */
export const THREADS_IN_LINE = { fact: 4, content: 4, thumbnail: 2 };

/** With those that are stuck, each at a file that may never answer. */
export const MOST_THREADS_IN_LINE = 16;

/**
 * All threads for files and pictures. Most of them wait for disks, and a share that has stopped answering keeps those
 * that have asked it. How many pictures are decoded at a time is limited where they are decoded.
 */
export const THREADS = 64 + availableParallelism();
