/*
 * Spares reading an unchanged destination file again: its SHA-256 is stored with the size and
 * modification time it had, and counts only while both match exactly.
 */
import { stat } from 'node:fs/promises';
import type { SeenVersion } from '../../common/library/sameSourceVersion.ts';
import { computeFileSha256 } from '../files/index.ts';
import { getDestHash, setDestHash, walCheckpoint } from '../store/index.ts';

/** The stored hash of a file in a destination, unless the file has changed since. */
export function knownHashOf(destPath: string, { size, mtimeMs }: SeenVersion): string | null {
  const row = getDestHash(destPath);
  return row?.size === size && row.mtime === mtimeMs ? row.sha256 : null;
}

export function rememberHash(destPath: string, sha256: string, { size, mtimeMs }: SeenVersion): void {
  setDestHash(destPath, sha256, size, mtimeMs);
  walCheckpoint();
}

export async function getOrComputeHash(destPath: string, signal?: AbortSignal): Promise<string> {
  // Taken before the file is read, so that a write during hashing leaves an outdated size or time
  // in the store, and the next call hashes again.
  const status = await stat(destPath);
  const known = knownHashOf(destPath, status);
  if (known) return known;
  const sha256 = await computeFileSha256(destPath, signal);
  rememberHash(destPath, sha256, status);
  return sha256;
}
