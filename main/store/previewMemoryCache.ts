import { LeastRecentlyUsed } from './leastRecentlyUsed.ts';

interface CachedPreview {
  buffer: Buffer;
  /** Whether the pixels are already upright. */
  preRotated: boolean;
}

const MIB = 2 ** 20;
const previews = new LeastRecentlyUsed<CachedPreview>(128 * MIB, ({ buffer }) => buffer.byteLength);

const keyOf = (filePath: string, mtimeMs: number) => `${filePath}::${mtimeMs}`;

export function readPreviewMemoryCache(filePath: string, mtimeMs: number): CachedPreview | null {
  return previews.read(keyOf(filePath, mtimeMs));
}

/** Keeps the encoded large preview of this version of the file. One without a time or content is not kept. */
export function writePreviewMemoryCache(
  filePath: string,
  mtimeMs: number,
  buffer: Buffer,
  preRotated: boolean,
): void {
  if (mtimeMs > 0 && buffer.byteLength > 0) previews.write(keyOf(filePath, mtimeMs), { buffer, preRotated });
}

export function setPreviewMemoryCacheMaxBytes(maxBytes: number): void {
  previews.limit = Math.max(16 * MIB, Math.trunc(maxBytes));
}

export function clearPreviewMemoryCache(): void {
  previews.clear();
}
