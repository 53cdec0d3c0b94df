import { useEffect, useReducer, useState } from 'react';
import { useFileStore } from '../store/fileStore.ts';
import { fetchThumbnail, getCachedThumbnailSnapshot, isThumbnailInDoubt } from './thumbnailUrls.ts';
import { warmThumbnailDecode } from './warmThumbnails.ts';

/** The thumbnail of a file as its card shows it: at once when the window knows it. */
export function useThumbnail(filePath: string) {
  const thumbPath = useFileStore(({ thumbPathMap }) => thumbPathMap.get(filePath));
  const orientation = useFileStore(({ fileMetadataMap }) => fileMetadataMap.get(filePath)?.orientation);
  const [reloads, reload] = useReducer((count: number) => count + 1, 0);
  const [settled, setSettled] = useState({ key: '' });
  const requestKey = [reloads, thumbPath, filePath].join('\n');
  const cached = getCachedThumbnailSnapshot(filePath);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key holds all that the request depends on.
  useEffect(() => {
    if (!isThumbnailInDoubt(filePath)) {
      void warmThumbnailDecode(filePath);
      return;
    }
    let isCurrent = true;
    void fetchThumbnail(filePath).then(({ isComing }) => {
      if (isCurrent && !isComing) setSettled({ key: requestKey });
    });
    return () => {
      isCurrent = false;
    };
  }, [requestKey, orientation]);

  useEffect(() => {
    const reloadIfNamed = (event: Event) => {
      if (event instanceof CustomEvent && event.detail.includes(filePath)) reload();
    };
    const reloadIfEmpty = () => {
      if (!getCachedThumbnailSnapshot(filePath)) reload();
    };
    window.addEventListener('thumbnail-regenerated', reloadIfNamed);
    window.addEventListener('thumbnail-refetch-empty', reloadIfEmpty);
    window.addEventListener('thumbnail-cache-cleared', reload);
    return () => {
      window.removeEventListener('thumbnail-regenerated', reloadIfNamed);
      window.removeEventListener('thumbnail-refetch-empty', reloadIfEmpty);
      window.removeEventListener('thumbnail-cache-cleared', reload);
    };
  }, [filePath]);

  return {
    thumbnail: cached?.url ?? '',
    preRotated: cached?.preRotated ?? false,
    /** Whether there may be one yet. */
    loading: !cached && settled.key !== requestKey,
  };
}
