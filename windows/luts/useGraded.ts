import { useEffect, useState } from 'react';
import { type DisplayFileEntry, effectiveLutPath, useFileStore } from '../state/index.ts';
import { getCachedLutImage, gradeImage } from './gradedImages.ts';

export const useLutOf = (file: DisplayFileEntry) => useFileStore((store) => effectiveLutPath(store, file));

const warn = (error: unknown) => console.warn('[lut] A picture stays ungraded:', error);

/**
 * The image through the LUT. Until that is ready, the image as it was shown before; when the LUT can't be had, the image
 * as it is.
 */
export function useGradedImage<Url extends string | null | undefined>(url: Url, lutPath: string | null) {
  const [graded, setGraded] = useState<{ url: string; image: string }>();
  useEffect(() => {
    if (!url || !lutPath) return setGraded(undefined);
    const wanted = new AbortController();
    gradeImage(url, lutPath, wanted.signal)
      .catch(warn)
      .then((image) => wanted.signal.aborted || setGraded(image ? { url, image } : undefined));
    return () => wanted.abort();
  }, [url, lutPath]);
  if (!url || !lutPath) return url;
  return getCachedLutImage(url, lutPath) ?? (graded?.url === url ? graded.image : url);
}

/** The frames through the LUT, once all of them are ready. */
export function useGradedFrames(frames: readonly string[], lutPath: string | null): readonly string[] {
  const [graded, setGraded] = useState<readonly string[]>();
  useEffect(() => {
    if (frames.length === 0 || !lutPath) return;
    const wanted = new AbortController();
    gradeAll(frames, lutPath, wanted.signal).then((all) => wanted.signal.aborted || setGraded(all), warn);
    return () => {
      wanted.abort();
      setGraded(undefined);
    };
  }, [frames, lutPath]);
  return graded ?? frames;
}

async function gradeAll(frames: readonly string[], lutPath: string, signal: AbortSignal) {
  const graded: string[] = [];
  for (const frame of frames) {
    const image = await gradeImage(frame, lutPath, signal);
    if (!image) return undefined;
    graded.push(image);
  }
  return graded;
}
