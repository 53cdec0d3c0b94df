import { useEffect, useState } from 'react';
import { create } from 'zustand';
import type { VisionTags } from '../../common/services/aiAnalysis.ts';
import { inBackground, useFileStore } from '../state/index.ts';

/** Whether a file needs one of the chosen tags or all. It is kept from one search to the next. */
export const useTagMode = create<'or' | 'and'>(() => 'or');

/** The tags of the files in view; null until they are known. Translations of new tags follow later. */
export function useVisionTags(): VisionTags | null {
  const mediaMode = useFileStore((store) => store.mediaMode);
  const folder = useFileStore((store) => store.activeFolder);
  const [known, setKnown] = useState<VisionTags | null>(null);
  useEffect(() => {
    let isLatest = true;
    const load = async () => {
      const found = await window.vexaAPI.aiGetVisionTags(mediaMode, folder);
      if (!isLatest) return;
      setKnown(found);
      const translations = await window.vexaAPI.aiTranslateTags();
      if (isLatest) setKnown({ ...found, translations });
    };
    inBackground(load());
    return () => {
      isLatest = false;
    };
  }, [mediaMode, folder]);
  return known;
}

/** How many files in view match; null while that is being counted, and for no tags. */
export function useMatchCount(tags: string[]): number | null {
  const mode = useTagMode();
  const mediaMode = useFileStore((store) => store.mediaMode);
  const folder = useFileStore((store) => store.activeFolder);
  const [count, setCount] = useState<number | null>(null);
  useEffect(() => {
    let isLatest = true;
    setCount(null);
    if (tags.length > 0)
      inBackground(window.vexaAPI.aiFilterByTags(tags, mode, mediaMode, folder), ({ length }) => {
        if (isLatest) setCount(length);
      });
    return () => {
      isLatest = false;
    };
  }, [tags, mode, mediaMode, folder]);
  return count;
}

/** Asks again, since more files may have been analysed since they were counted. */
export async function showFilesWithTags(tags: string[]): Promise<void> {
  const { mediaMode, activeFolder, setAiClipPaths } = useFileStore.getState();
  setAiClipPaths(await window.vexaAPI.aiFilterByTags(tags, useTagMode.getState(), mediaMode, activeFolder));
}
