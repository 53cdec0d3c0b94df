import path from 'node:path';
import { Worker } from 'node:worker_threads';
import type { Database } from 'better-sqlite3';
import { connectionIfOpen, library, statement } from './connection.ts';
import { AUTO_CHECKPOINT, getDbPath } from './open.ts';

let shrinking = false;

/** Has the database give back the memory that it can spare, again and again until the process ends. */
export function startPeriodicShrink(intervalMs = 5 * 60_000): void {
  if (shrinking) return;
  shrinking = true;
  setInterval(shrinkMemory, intervalMs).unref();
}

// In the built application, the checkpointer lies beside the main process's script; in the sources, beside this file.
const script = path.join(import.meta.dirname, `checkpointer${path.extname(import.meta.filename)}`);

/** After each checkpoint, the next change waits for the disk, so there must not be many. */
const CHECKPOINT_PAUSE_MS = 2000;

let checkpointer: Worker | undefined;
let isCheckpointDue = false;

/**
 * Has what is in the write-ahead log moved into the database file soon. To be called now and then by whoever writes
 * much. Another thread does it, since a busy disk can take half a second to confirm what was moved. Until then,
 * SQLite's own checkpoint is off, which would hold up the change that triggers it.
 */
export function walCheckpoint(): void {
  if (isCheckpointDue) return;
  isCheckpointDue = true;
  connectionIfOpen()?.pragma('wal_autocheckpoint = 0');
  setTimeout(() => {
    isCheckpointDue = false;
    checkpointer ??= startCheckpointer();
    checkpointer.postMessage(getDbPath());
  }, CHECKPOINT_PAUSE_MS).unref();
}

function startCheckpointer(): Worker {
  const started = new Worker(script);
  started.on('message', resumeAutoCheckpoint);
  started.on('error', (error) => {
    console.error('[cache] the write-ahead log could not be moved:', error);
    checkpointer = undefined;
    resumeAutoCheckpoint();
  });
  // Last, since a listener for messages would keep the process alive.
  started.unref();
  return started;
}

function resumeAutoCheckpoint(): void {
  if (!isCheckpointDue) connectionIfOpen()?.pragma(AUTO_CHECKPOINT);
}

const changes = statement<[], { count: number }>('SELECT total_changes() AS count');

/** How many changes this run has made to the library: the same number twice, and nothing has changed between. */
export const countChanges = () => changes.get()?.count ?? 0;

/** The library's connection, for tests and benchmarks. */
export function getOrganizeDb(): Database {
  return library();
}

function shrinkMemory(): void {
  try {
    library().pragma('shrink_memory');
  } catch {
    // Harmless: it is tried again at the next interval.
  }
}
