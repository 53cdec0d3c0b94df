import { someAtATime } from '../../../common/base/someAtATime.ts';
import { LRUCache } from './lruCache.ts';
import {
  budgetProfile,
  fetchThumbnail,
  getCachedThumbnailSnapshot,
  trimThumbnailUrls,
} from './thumbnailUrls.ts';

/** The address of each file's thumbnail that the page has decoded. */
const decoded = new LRUCache<string>(() => budgetProfile().thumbnailDecodedWarmMax);
const decoding = new Map<string, Promise<void>>();

/** Has the page decode thumbnails ahead of their being shown, the first ones only. */
export async function warmThumbnailDecodeBatch(filePaths: readonly string[], maximum: number): Promise<void> {
  const { thumbnailDecodedWarmMax, thumbnailBatchConcurrency } = budgetProfile();
  const first = [...new Set(filePaths)].slice(0, Math.max(0, Math.min(maximum, thumbnailDecodedWarmMax)));
  await someAtATime(thumbnailBatchConcurrency, first, warmThumbnailDecode);
}

export async function warmThumbnailDecode(filePath: string): Promise<void> {
  const { url } = getCachedThumbnailSnapshot(filePath) ?? (await fetchThumbnail(filePath));
  if (!url || decoded.get(filePath) === url) return;
  const pending = decoding.get(url) ?? decode(filePath, url);
  decoding.set(url, pending);
  await pending;
}

async function decode(filePath: string, url: string): Promise<void> {
  const image = new Image();
  image.decoding = 'async';
  image.src = url;
  try {
    await image.decode();
    decoded.set(filePath, url);
  } catch {
    // The card that shows it tries again.
  } finally {
    decoding.delete(url);
  }
}

/** Call it when the memory budget has changed. */
export function trimThumbnailCachesToBudget(): void {
  trimThumbnailUrls();
  decoded.trimToBudget();
}
