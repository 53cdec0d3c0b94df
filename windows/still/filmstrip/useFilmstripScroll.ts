import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { type FilmstripLayout, isWhollyInView, offsetCentring } from './filmstripLayout.ts';

/** Offsets by key, for as long as the window lives. */
const scrollMemory = new Map<string, number>();

interface Following {
  /** -1 while no listed file is the current one. */
  currentIndex: number;
  currentPath: string | null;
  memoryKey: string | undefined;
  skipsFirst: boolean;
}

/** Keeps the current file in the middle of the strip. `track` is to be called whenever the strip has been scrolled. */
export function useFilmstripScroll(
  strip: HTMLElement | null,
  layout: FilmstripLayout,
  { currentIndex, currentPath, memoryKey, skipsFirst }: Following,
) {
  const { count, stride, maxOffset, scrollRatio, viewWidth } = layout;
  const remembered = () => (memoryKey === undefined ? undefined : scrollMemory.get(memoryKey));
  const [offset, setOffset] = useState(() => remembered() ?? 0);
  const hasFollowed = useRef(false);
  const isMeasured = viewWidth > 0;

  const track = () => {
    if (!strip) return;
    const reached = strip.scrollLeft * scrollRatio;
    setOffset(reached);
    if (memoryKey !== undefined) scrollMemory.set(memoryKey, reached);
  };
  const scrollTo = (target: number, leastMove: number) => {
    if (strip && Math.abs(target - strip.scrollLeft * scrollRatio) >= leastMove)
      strip.scrollLeft = target / scrollRatio;
    track();
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: only these make the strip lose its place.
  useLayoutEffect(() => {
    const before = remembered();
    if (isMeasured && before !== undefined) scrollTo(Math.min(before, maxOffset), 1);
  }, [isMeasured, count, stride, memoryKey]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a strip that the user has scrolled stays there until these change.
  useLayoutEffect(() => {
    if (!strip || !isMeasured || currentIndex < 0) return;
    const staysPut =
      skipsFirst &&
      !hasFollowed.current &&
      isWhollyInView(layout, strip.scrollLeft * scrollRatio, currentIndex);
    if (!staysPut) scrollTo(offsetCentring(layout, currentIndex), 2);
    hasFollowed.current = true;
  }, [isMeasured, currentIndex, currentPath, stride, memoryKey, skipsFirst]);

  const scrollSideways = useEffectEvent((event: WheelEvent) => {
    const { deltaX, deltaY } = event;
    const amount = Math.abs(deltaX) > Math.abs(deltaY) ? deltaX : deltaY;
    if (!strip || maxOffset === 0 || amount === 0) return;
    event.preventDefault();
    strip.scrollLeft += amount;
  });
  useEffect(() => {
    // React's own wheel listeners are passive, and can't keep the page from scrolling.
    const listener = (event: WheelEvent) => scrollSideways(event);
    strip?.addEventListener('wheel', listener, { passive: false });
    return () => strip?.removeEventListener('wheel', listener);
  }, [strip]);

  return { offset, track };
}
