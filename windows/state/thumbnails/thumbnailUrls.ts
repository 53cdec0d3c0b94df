import { LruCache } from '../../../common/base/lruCache.ts';
import {
  type DisplayMemoryBudgetProfile,
  getDisplayMemoryBudgetProfile,
} from '../../../common/settings/memoryBudget.ts';
import { mediaUrl } from '../../platform/index.ts';
import { PathMap } from '../pathMap.ts';
import { useFileStore } from '../store/fileStore.ts';

export interface ThumbnailSnapshot {
  /** Empty when there is no thumbnail yet. */
  url: string;
  /** Whether its pixels need no turning. */
  preRotated: boolean;
  /** Whether it is still being generated; cards get an event when that succeeds or fails. */
  isComing?: boolean;
}

/** What the main process has answered. It holds until the thumbnail is made anew. */
const thumbCache = new LruCache<ThumbnailSnapshot>(() => getCurrentBudgetProfile().thumbnailUrlLruMax);
const thumbInflight = new Map<string, Promise<ThumbnailSnapshot>>();

/** A regenerated thumbnail may keep its file name, so its URL carries a number to bypass the browser's cache. */
const perFileBuster = new Map<string, number>();
let cacheBuster = 0;
const busterOf = (filePath: string) => cacheBuster + (perFileBuster.get(filePath) ?? 0);

export function getCurrentBudgetProfile(): DisplayMemoryBudgetProfile {
  return getDisplayMemoryBudgetProfile(useFileStore.getState().displayMemoryBudget, {
    isWin: navigator.platform.startsWith('Win'),
  });
}

/** What the window knows of a file's thumbnail without asking: all of it, or nothing. */
export function getCachedThumbnailSnapshot(filePath: string | null | undefined): ThumbnailSnapshot | null {
  if (!filePath) return null;
  return thumbCache.get(filePath) ?? storedSnapshot(filePath);
}

function storedSnapshot(filePath: string): ThumbnailSnapshot | null {
  const { thumbPathMap, thumbPreRotatedMap } = useFileStore.getState();
  const thumbPath = thumbPathMap.get(filePath);
  const preRotated = thumbPreRotatedMap.get(filePath);
  if (!thumbPath || preRotated === undefined || !isCurrentThumbnailPath(filePath, thumbPath)) return null;
  return { url: urlOf(filePath, thumbPath), preRotated };
}

const urlOf = (filePath: string, thumbPath: string) => `${mediaUrl(thumbPath)}?v=${busterOf(filePath)}`;

/** Earlier versions made wrong thumbnails of RW2 files. Good ones are recognised by their suffix. */
function isCurrentThumbnailPath(filePath: string, thumbPath: string): boolean {
  return !/\.rw2$/i.test(filePath) || thumbPath.includes('_rw2v2_thumb.jpg');
}

/**
 * Whether the main process has to be asked: when the window doesn't know all, and for portraits whose thumbnails are said
 * to lie on their side, since earlier versions said so of some upright ones.
 */
export function isThumbnailInDoubt(filePath: string): boolean {
  if (thumbCache.has(filePath)) return false;
  const orientation = useFileStore.getState().fileMetadataMap.get(filePath)?.orientation ?? 1;
  const stored = storedSnapshot(filePath);
  return !stored || (!stored.preRotated && orientation > 4);
}

/** Asks the main process, unless it has answered already. */
export async function fetchThumbnail(filePath: string): Promise<ThumbnailSnapshot> {
  const known = thumbCache.get(filePath) ?? thumbInflight.get(filePath);
  if (known) return known;
  const request = requestThumbnail(filePath);
  thumbInflight.set(filePath, request);
  const snapshot = await request;
  if (thumbInflight.get(filePath) === request) thumbInflight.delete(filePath);
  return snapshot;
}

async function requestThumbnail(filePath: string): Promise<ThumbnailSnapshot> {
  const buster = busterOf(filePath);
  const answer = await window.vexaAPI.getThumbnailPath(filePath).catch((error) => {
    console.warn('[thumbnails]', filePath, error);
    return { path: '', preRotated: false, isComing: false };
  });
  // Regenerated during the request: the answer may describe the old thumbnail.
  if (busterOf(filePath) !== buster) return fetchThumbnail(filePath);
  const { path: thumbPath, preRotated, isComing = false } = answer;
  if (!thumbPath) return { url: '', preRotated, isComing };
  const snapshot = { url: urlOf(filePath, thumbPath), preRotated };
  thumbCache.set(filePath, snapshot);
  return snapshot;
}

/** Forgets regenerated thumbnails. Cards keep showing the old ones until `reloadThumbnails` is called. */
export function invalidateThumbnailCache(filePaths: readonly string[]): void {
  for (const filePath of filePaths) {
    perFileBuster.set(filePath, (perFileBuster.get(filePath) ?? 0) + 1);
    thumbCache.delete(filePath);
    thumbInflight.delete(filePath);
  }
}

/** Has every card of these files load its thumbnail again. */
export function reloadThumbnails(filePaths: readonly string[]): void {
  invalidateThumbnailCache(filePaths);
  window.dispatchEvent(new CustomEvent('thumbnail-regenerated', { detail: filePaths }));
}

/** For when the thumbnail files are gone. */
export function clearAllThumbnailCache(): void {
  cacheBuster++;
  thumbCache.clear();
  thumbInflight.clear();
  useFileStore.setState({ thumbPathMap: new PathMap(), thumbPreRotatedMap: new PathMap() });
  window.dispatchEvent(new Event('thumbnail-cache-cleared'));
}

export const trimThumbnailUrls = () => thumbCache.trimToBudget();
