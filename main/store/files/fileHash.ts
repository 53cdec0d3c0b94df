import { hash } from 'node:crypto';

/**
 * Names one version of a file. Thumbnails and scrub strips are found again by it, so the text below must never
 * change: a whole number of milliseconds has no decimal point, a fraction the digits that JavaScript prints.
 */
export function computeFileHash(filePath: string, size: number, mtimeMs: number): string {
  return hash('sha256', `${filePath}|${size}|${mtimeMs}`);
}

export function isFileHash(text: string): boolean {
  return /^[0-9a-f]{64}$/.test(text);
}
