import type { Database } from 'better-sqlite3';
import { library, statement } from './connection.ts';

let shrinking = false;

/** Has the database give back the memory that it can spare, again and again until the process ends. */
export function startPeriodicShrink(intervalMs = 5 * 60_000): void {
  if (shrinking) return;
  shrinking = true;
  setInterval(() => attempt('shrink_memory'), intervalMs).unref();
}

/** Moves what it can from the write-ahead log into the database file, without waiting for anybody. */
export function walCheckpoint(): void {
  attempt('wal_checkpoint(PASSIVE)');
}

const changes = statement<[], { count: number }>('SELECT total_changes() AS count');

/** How many changes this run has made to the library: the same number twice, and nothing has changed between. */
export const countChanges = () => changes.get()?.count ?? 0;

/** The library's connection, for the organize engine's own table of file hashes. */
export function getOrganizeDb(): Database {
  return library();
}

/** Upkeep that fails is made up for by the next one. */
function attempt(pragma: string): void {
  try {
    library().pragma(pragma);
  } catch {}
}
