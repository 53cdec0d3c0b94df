import { statement } from '../connection.ts';

/** The content of a file that import or organize has met in a destination, at the size and time it had then. */
interface DestHash {
  sha256: string;
  size: number;
  mtime: number;
}

const read = statement<[destPath: string], DestHash>(
  'SELECT sha256, size, mtime FROM organize_dest_hash WHERE destPath = ?',
);
const store = statement<[destPath: string, sha256: string, size: number, mtime: number]>(
  'INSERT OR REPLACE INTO organize_dest_hash (destPath, sha256, size, mtime) VALUES (?, ?, ?, ?)',
);

export function getDestHash(destPath: string): DestHash | null {
  return read.get(destPath) ?? null;
}

export function setDestHash(destPath: string, sha256: string, size: number, mtime: number): void {
  store.run(destPath, sha256, size, mtime);
}
