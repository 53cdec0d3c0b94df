import { clamp, uniq } from 'es-toolkit';
import { forEachConcurrent } from '../../../common/base/forEachConcurrent.ts';
import { LruCache } from '../../../common/base/lruCache.ts';
import { getCachedThumbnailSnapshot, getCurrentBudgetProfile, trimThumbnailUrls } from './thumbnailUrls.ts';

/** The address of each file's thumbnail that the page has decoded. */
const decodedWarmCache = new LruCache<string>(() => getCurrentBudgetProfile().thumbnailDecodedWarmMax);
const decodedWarmInflight = new Map<string, Promise<void>>();

/** Has the page decode thumbnails ahead of their being shown, the first ones only. */
export async function warmThumbnailDecodeBatch(filePaths: readonly string[], maximum: number): Promise<void> {
  const { thumbnailDecodedWarmMax, thumbnailBatchConcurrency } = getCurrentBudgetProfile();
  const first = uniq(filePaths).slice(0, clamp(maximum, 0, thumbnailDecodedWarmMax));
  await forEachConcurrent(thumbnailBatchConcurrency, first, warmThumbnailDecode);
}

export async function warmThumbnailDecode(filePath: string): Promise<void> {
  // Asking for a missing one would have its photo fetched from the cloud, though nobody looks at it yet.
  const url = getCachedThumbnailSnapshot(filePath)?.url;
  if (!url || decodedWarmCache.get(filePath) === url) return;
  const pending = decodedWarmInflight.get(url) ?? decode(filePath, url);
  decodedWarmInflight.set(url, pending);
  await pending;
}

async function decode(filePath: string, url: string): Promise<void> {
  const image = new Image();
  image.decoding = 'async';
  image.src = url;
  try {
    await image.decode();
    decodedWarmCache.set(filePath, url);
  } catch {
    // The card that shows it tries again.
  } finally {
    decodedWarmInflight.delete(url);
  }
}

/** Call it when the memory budget has changed. */
export function trimThumbnailCachesToBudget(): void {
  trimThumbnailUrls();
  decodedWarmCache.trimToBudget();
}
