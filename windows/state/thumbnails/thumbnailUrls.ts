import {
  type DisplayMemoryBudgetProfile,
  getDisplayMemoryBudgetProfile,
} from '../../../common/settings/memoryBudget.ts';
import { mediaUrl } from '../../platform/index.ts';
import { PathMap } from '../pathMap.ts';
import { useFileStore } from '../store/fileStore.ts';
import { LRUCache } from './lruCache.ts';

export interface ThumbnailSnapshot {
  /** Empty when there is no thumbnail yet. */
  url: string;
  /** Whether its pixels need no turning. */
  preRotated: boolean;
  /** Whether it is still to be made: cards are told when that has worked or failed. */
  isComing?: boolean;
}

const NO_THUMBNAIL: ThumbnailSnapshot = { url: '', preRotated: false };

const urls = new LRUCache<string>(() => budgetProfile().thumbnailUrlLruMax);
const preRotated = new Map<string, boolean>();
const requests = new Map<string, Promise<ThumbnailSnapshot>>();

/** A thumbnail that is made anew keeps its file name. Its number makes the page load it again. */
const versions = new Map<string, number>();
let versionOfAll = 0;
const versionOf = (filePath: string) => versionOfAll + (versions.get(filePath) ?? 0);

export function budgetProfile(): DisplayMemoryBudgetProfile {
  return getDisplayMemoryBudgetProfile(useFileStore.getState().displayMemoryBudget, {
    isWin: navigator.platform.startsWith('Win'),
  });
}

/** What the window knows of a file's thumbnail without asking. */
export function getCachedThumbnailSnapshot(filePath: string | null | undefined): ThumbnailSnapshot | null {
  if (!filePath) return null;
  const url = urls.get(filePath) ?? urlOfStored(filePath);
  return url ? { url, preRotated: isPreRotated(filePath) ?? false } : null;
}

/** Whether the pixels need no turning; undefined while the window doesn't know. */
export function isPreRotated(filePath: string): boolean | undefined {
  const { fileMetadataMap } = useFileStore.getState();
  return preRotated.get(filePath) ?? fileMetadataMap.get(filePath)?.preRotated ?? undefined;
}

function urlOfStored(filePath: string): string | undefined {
  const thumbPath = useFileStore.getState().thumbPathMap.get(filePath);
  return thumbPath && isCurrent(filePath, thumbPath) ? keepUrl(filePath, thumbPath) : undefined;
}

function keepUrl(filePath: string, thumbPath: string): string {
  const url = `${mediaUrl(thumbPath)}?v=${versionOf(filePath)}`;
  urls.set(filePath, url);
  return url;
}

/** Earlier versions made wrong thumbnails of RW2 files. Those of today tell it by their names. */
function isCurrent(filePath: string, thumbPath: string): boolean {
  return !/\.rw2$/i.test(filePath) || thumbPath.includes('_rw2v2_thumb.jpg');
}

/** Asks the main process when the window doesn't know, or shall make sure whether the pixels are upright. */
export async function fetchThumbnail(
  filePath: string,
  { refreshPreRotated = false } = {},
): Promise<ThumbnailSnapshot> {
  const url = urls.get(filePath);
  const isUpright = preRotated.get(filePath);
  if (!refreshPreRotated && url && isUpright !== undefined) return { url, preRotated: isUpright };

  const pending = requests.get(filePath);
  if (pending) return pending;
  const request = ask(filePath);
  requests.set(filePath, request);
  const snapshot = await request;
  if (requests.get(filePath) === request) requests.delete(filePath);
  return snapshot;
}

async function ask(filePath: string): Promise<ThumbnailSnapshot> {
  const version = versionOf(filePath);
  const answer = await window.vexaAPI.getThumbnailPath(filePath).catch((error) => {
    console.warn('[thumbnails]', filePath, error);
    return { path: '', preRotated: false, isComing: false };
  });
  // Made anew since the question: the answer may be about the old one.
  if (versionOf(filePath) !== version) return fetchThumbnail(filePath);
  if (!answer.path) return { ...NO_THUMBNAIL, isComing: answer.isComing };
  preRotated.set(filePath, answer.preRotated);
  return { url: keepUrl(filePath, answer.path), preRotated: answer.preRotated };
}

/** Forgets thumbnails that are made anew. Cards go on showing the old ones until they are told to reload. */
export function invalidateThumbnailCache(filePaths: readonly string[]): void {
  for (const filePath of filePaths) {
    versions.set(filePath, (versions.get(filePath) ?? 0) + 1);
    urls.delete(filePath);
    preRotated.delete(filePath);
    requests.delete(filePath);
  }
}

/** Has every card of these files load its thumbnail again. */
export function reloadThumbnails(filePaths: readonly string[]): void {
  invalidateThumbnailCache(filePaths);
  window.dispatchEvent(new CustomEvent('thumbnail-regenerated', { detail: filePaths }));
}

/** For when the thumbnail files are gone. */
export function clearAllThumbnailCache(): void {
  versionOfAll++;
  urls.clear();
  preRotated.clear();
  requests.clear();
  useFileStore.setState({ thumbPathMap: new PathMap() });
  window.dispatchEvent(new Event('thumbnail-cache-cleared'));
}

export const trimThumbnailUrls = () => urls.trimToBudget();
