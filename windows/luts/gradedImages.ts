import { delay, Mutex } from 'es-toolkit';
import { LruCache } from '../../common/base/lruCache.ts';
import { withLock } from '../../common/base/withLock.ts';
import type { CubeLut } from '../../common/video/cubeLut.ts';
import type { GradeAnswer, GradeRequest } from './gradeWorker.ts';
import { loadAndCacheLut } from './lutCache.ts';

const LUT_IMAGE_CACHE_MAX = 500;
const SCROLL_END_MS = 100;
/** About a screen a second. Cards that pass more slowly are looked at. */
const FAST_PIXELS_PER_MS = 1;

const lutImageCache = new LruCache<string>(() => LUT_IMAGE_CACHE_MAX);
const getLutImageCacheKey = (imageUrl: string, lutPath: string) => `${imageUrl}|${lutPath}`;

export const getCachedLutImage = (imageUrl: string, lutPath: string) =>
  lutImageCache.get(getLutImageCacheKey(imageUrl, lutPath));

/** One picture at a time: while the grid scrolls, most cards are gone before their turn, and cost nothing. */
const turn = new Mutex();

let lastScroll = { top: 0, at: 0 };
let heldUntil = 0;

/** To be called for each scroll event of the grid. Cards that rush by are not graded, which would cost frames. */
export function holdGradingWhileScrolling(top: number): void {
  const at = performance.now();
  const isFast = Math.abs(top - lastScroll.top) > (at - lastScroll.at) * FAST_PIXELS_PER_MS;
  if (isFast) heldUntil = at + SCROLL_END_MS;
  lastScroll = { top, at };
}

/**
 * Answers a JPEG data URL; undefined once the signal is aborted, and without a LUT. Rejects when the image is missing.
 */
export async function gradeImage(
  imageUrl: string,
  lutPath: string,
  signal: AbortSignal,
): Promise<string | undefined> {
  const cached = getCachedLutImage(imageUrl, lutPath);
  if (cached) return cached;
  const lut = await loadAndCacheLut(lutPath);
  if (!lut) return undefined;

  while (!signal.aborted && performance.now() < heldUntil) await delay(SCROLL_END_MS);
  const graded = await withLock(turn, async () => !signal.aborted && gradeInWorker(imageUrl, lutPath, lut));
  if (!graded || signal.aborted) return undefined;
  lutImageCache.set(getLutImageCacheKey(imageUrl, lutPath), graded);
  return graded;
}

let grader: { worker: Worker; knownLuts: Set<string> } | undefined;

function gradeInWorker(imageUrl: string, lutPath: string, lut: CubeLut): Promise<string> {
  grader ??= {
    worker: new Worker(new URL('./gradeWorker.ts', import.meta.url), { type: 'module' }),
    knownLuts: new Set(),
  };
  const { worker, knownLuts } = grader;
  worker.postMessage({
    imageUrl,
    lutPath,
    lut: knownLuts.has(lutPath) ? undefined : lut,
  } satisfies GradeRequest);
  knownLuts.add(lutPath);

  return new Promise((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<GradeAnswer>) =>
      'error' in data ? reject(new Error(data.error)) : resolve(data.dataUrl);
    worker.onerror = ({ message }) => {
      worker.terminate();
      grader = undefined;
      reject(new Error(message));
    };
  });
}
