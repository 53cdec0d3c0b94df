import { LruCache } from '../../common/base/lruCache.ts';
import type { SeenVersion } from '../../common/library/sameSourceVersion.ts';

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

/** Programs that turn a photo can leave its time as it was. */
const makeKey = (filePath: string, { size, mtimeMs }: SeenVersion) => `${filePath}::${size}::${mtimeMs}`;

export function readPreviewMemoryCache(filePath: string, version: SeenVersion): CachedPreview | null {
  return previews.get(makeKey(filePath, version)) ?? null;
}

/** Keeps the encoded large preview of this version of the file. One without a time or content is not kept. */
export function writePreviewMemoryCache(
  filePath: string,
  version: SeenVersion,
  buffer: Buffer,
  preRotated: boolean,
): void {
  if (version.mtimeMs > 0 && buffer.byteLength > 0)
    previews.set(makeKey(filePath, version), { buffer, preRotated });
}

export function setPreviewMemoryCacheMaxBytes(maxBytes: number): void {
  budgetBytes = Math.max(16 * MIB, Math.trunc(maxBytes));
  previews.trimToBudget();
}

export function clearPreviewMemoryCache(): void {
  previews.clear();
}
