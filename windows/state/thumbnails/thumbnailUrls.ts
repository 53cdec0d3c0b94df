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

const NO_THUMBNAIL: ThumbnailSnapshot = { url: '', preRotated: false };

const thumbCache = new LruCache<string>(() => getCurrentBudgetProfile().thumbnailUrlLruMax);
const preRotated = new Map<string, boolean>();
const thumbInflight = new Map<string, Promise<ThumbnailSnapshot>>();

/** A regenerated thumbnail keeps its file name, so its URL carries a number to bypass the browser's cache. */
const perFileBuster = new Map<string, number>();
let cacheBuster = 0;
const busterOf = (filePath: string) => cacheBuster + (perFileBuster.get(filePath) ?? 0);

export function getCurrentBudgetProfile(): DisplayMemoryBudgetProfile {
  return getDisplayMemoryBudgetProfile(useFileStore.getState().displayMemoryBudget, {
    isWin: navigator.platform.startsWith('Win'),
  });
}

/** What the window knows of a file's thumbnail without asking. */
export function getCachedThumbnailSnapshot(filePath: string | null | undefined): ThumbnailSnapshot | null {
  if (!filePath) return null;
  const url = thumbCache.get(filePath) ?? urlOfStored(filePath);
  return url ? { url, preRotated: isPreRotated(filePath) ?? false } : null;
}

/** Whether the pixels need no turning; undefined while the window doesn't know. */
export function isPreRotated(filePath: string): boolean | undefined {
  const { fileMetadataMap } = useFileStore.getState();
  return preRotated.get(filePath) ?? fileMetadataMap.get(filePath)?.preRotated ?? undefined;
}

function urlOfStored(filePath: string): string | undefined {
  const thumbPath = useFileStore.getState().thumbPathMap.get(filePath);
  return thumbPath && isCurrentThumbnailPath(filePath, thumbPath) ? cacheUrl(filePath, thumbPath) : undefined;
}

function cacheUrl(filePath: string, thumbPath: string): string {
  const url = `${mediaUrl(thumbPath)}?v=${busterOf(filePath)}`;
  thumbCache.set(filePath, url);
  return url;
}

/** Earlier versions made wrong thumbnails of RW2 files. Good ones are recognised by their suffix. */
function isCurrentThumbnailPath(filePath: string, thumbPath: string): boolean {
  return !/\.rw2$/i.test(filePath) || thumbPath.includes('_rw2v2_thumb.jpg');
}

/** Asks the main process when the window doesn't know, or shall make sure whether the pixels are upright. */
export async function fetchThumbnail(
  filePath: string,
  { refreshPreRotated = false } = {},
): Promise<ThumbnailSnapshot> {
  const url = thumbCache.get(filePath);
  const isUpright = preRotated.get(filePath);
  if (!refreshPreRotated && url && isUpright !== undefined) return { url, preRotated: isUpright };

  const pending = thumbInflight.get(filePath);
  if (pending) return pending;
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
  if (!answer.path) return { ...NO_THUMBNAIL, isComing: answer.isComing };
  preRotated.set(filePath, answer.preRotated);
  return { url: cacheUrl(filePath, answer.path), preRotated: answer.preRotated };
}

/** Forgets regenerated thumbnails. Cards keep showing the old ones until `reloadThumbnails` is called. */
export function invalidateThumbnailCache(filePaths: readonly string[]): void {
  for (const filePath of filePaths) {
    perFileBuster.set(filePath, (perFileBuster.get(filePath) ?? 0) + 1);
    thumbCache.delete(filePath);
    preRotated.delete(filePath);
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
  preRotated.clear();
  thumbInflight.clear();
  useFileStore.setState({ thumbPathMap: new PathMap() });
  window.dispatchEvent(new Event('thumbnail-cache-cleared'));
}

export const trimThumbnailUrls = () => thumbCache.trimToBudget();
