import { LruCache } from '../../common/base/lruCache.ts';

interface CachedPreview {
  buffer: Buffer;
  /** Whether the pixels are already upright. */
  preRotated: boolean;
}

const MIB = 2 ** 20;
let budgetBytes = 128 * MIB;
const previews = new LruCache<CachedPreview>(
  () => budgetBytes,
  ({ buffer }) => buffer.byteLength,
);

const makeKey = (filePath: string, mtimeMs: number) => `${filePath}::${mtimeMs}`;

export function readPreviewMemoryCache(filePath: string, mtimeMs: number): CachedPreview | null {
  return previews.get(makeKey(filePath, mtimeMs)) ?? null;
}

/** Keeps the encoded large preview of this version of the file. One without a time or content is not kept. */
export function writePreviewMemoryCache(
  filePath: string,
  mtimeMs: number,
  buffer: Buffer,
  preRotated: boolean,
): void {
  if (mtimeMs > 0 && buffer.byteLength > 0) previews.set(makeKey(filePath, mtimeMs), { buffer, preRotated });
}

export function setPreviewMemoryCacheMaxBytes(maxBytes: number): void {
  budgetBytes = Math.max(16 * MIB, Math.trunc(maxBytes));
  previews.trimToBudget();
}

export function clearPreviewMemoryCache(): void {
  previews.clear();
}
