import { useEffect, useReducer, useState } from 'react';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { useFileStore } from '../store/fileStore.ts';
import { fetchThumbnail, getCachedThumbnailSnapshot, isPreRotated } from './thumbnailUrls.ts';
import { warmThumbnailDecode } from './warmThumbnails.ts';

/** The thumbnail of a file as its card shows it: at once when the window knows it. */
export function useThumbnail(filePath: string) {
  const thumbPath = useFileStore(({ thumbPathMap }) => thumbPathMap.get(filePath));
  const isDoubtful = useFileStore(({ fileMetadataMap }) => isRotationDoubtful(fileMetadataMap.get(filePath)));
  const [reloads, reload] = useReducer((count: number) => count + 1, 0);
  const [settledKey, setSettledKey] = useState('');
  const requestKey = [reloads, thumbPath, filePath].join('\n');
  const cached = getCachedThumbnailSnapshot(filePath);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key holds all that the request depends on.
  useEffect(() => {
    if (cached && !isDoubtful && isPreRotated(filePath) !== undefined) {
      void warmThumbnailDecode(filePath);
      return;
    }
    let isCurrent = true;
    void fetchThumbnail(filePath, { refreshPreRotated: isDoubtful }).then(({ isComing }) => {
      if (isCurrent && !isComing) setSettledKey(requestKey);
    });
    return () => {
      isCurrent = false;
    };
  }, [requestKey, isDoubtful]);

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
    loading: !cached && settledKey !== requestKey,
  };
}

/** Earlier versions recorded some upright portrait thumbnails as not yet rotated. */
function isRotationDoubtful(metadata: FileMetadata | undefined): boolean {
  return metadata?.preRotated === false && (metadata.orientation ?? 0) > 4;
}
