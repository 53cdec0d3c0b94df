import { useEffect, useReducer, useState } from 'react';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { useFileStore } from '../store/fileStore.ts';
import { fetchThumbnail, getCachedThumbnailSnapshot, isPreRotated } from './thumbnailUrls.ts';
import { warmThumbnailDecode } from './warmThumbnails.ts';

/** The thumbnail of a file as its card shows it: at once when the window knows it. */
export function useThumbnail(filePath: string) {
  const thumbPath = useFileStore(({ thumbPathMap }) => thumbPathMap.get(filePath));
  const isDoubtful = useFileStore(({ fileMetadataMap }) => isTurnDoubtful(fileMetadataMap.get(filePath)));
  const [reloads, reload] = useReducer((count: number) => count + 1, 0);
  const [answered, setAnswered] = useState('');
  const question = [reloads, thumbPath, filePath].join('\n');
  const known = getCachedThumbnailSnapshot(filePath);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the question holds all that an answer depends on.
  useEffect(() => {
    if (known && !isDoubtful && isPreRotated(filePath) !== undefined) {
      void warmThumbnailDecode(filePath);
      return;
    }
    let isAsked = true;
    void fetchThumbnail(filePath, { refreshPreRotated: isDoubtful }).then(({ isComing }) => {
      if (isAsked && !isComing) setAnswered(question);
    });
    return () => {
      isAsked = false;
    };
  }, [question, isDoubtful]);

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
    thumbnail: known?.url ?? '',
    preRotated: known?.preRotated ?? false,
    /** Whether there may be one yet. */
    loading: !known && answered !== question,
  };
}

/** Earlier versions noted some upright thumbnails of portraits as lying. */
function isTurnDoubtful(metadata: FileMetadata | undefined): boolean {
  return metadata?.preRotated === false && (metadata.orientation ?? 0) > 4;
}
