import { statement } from '../connection.ts';
import { THROWN_AWAY } from './trashEntries.ts';

/** The content of a file that import or organize has met in a destination, at the size and time it had then. */
interface DestHash {
  sha256: string;
  size: number;
  mtime: number;
}

const read = statement<[destPath: string], DestHash>(
  'SELECT sha256, size, mtime FROM organize_dest_hash WHERE destPath = ?',
);
const readThrownAway = statement<[{ start: string }], Pick<DestHash, 'sha256'> & { destPath: string }>(`
  SELECT destPath, sha256 FROM organize_dest_hash
  WHERE destPath >= @start AND destPath < @start || char(0x10ffff) AND mtime = ${THROWN_AWAY}`);
const store = statement<[destPath: string, sha256: string, size: number, mtime: number]>(
  'INSERT OR REPLACE INTO organize_dest_hash (destPath, sha256, size, mtime) VALUES (?, ?, ?, ?)',
);

export function getDestHash(destPath: string): DestHash | null {
  return read.get(destPath) ?? null;
}

/** The files that the user has deleted from destinations, as far as their paths begin with `start`. */
export const getThrownAway = (start: string) => readThrownAway.all({ start });

export function setDestHash(destPath: string, sha256: string, size: number, mtime: number): void {
  store.run(destPath, sha256, size, mtime);
}
