import { useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { mixNumber } from '../../../common/base/numbers.ts';
import type { View } from './zoom.ts';

const DURATION_MS = 150;

/** The view to draw on the way to the given one. */
export function useEasedView({ zoom, pan: { x, y } }: View, isEased: boolean): View {
  const glides = isEased && !matchMedia('(prefers-reduced-motion: reduce)').matches;
  const drawn = useRef<View>({ zoom, pan: { x, y } });
  const [, redraw] = useState(drawn.current);
  /**
   * The time of the last frame. It is kept when the target changes on the way, so that a turning wheel doesn't stall
   * the picture.
   */
  const lastFrameAt = useRef(0);

  useLayoutEffect(() => {
    if (!glides) {
      drawn.current = { zoom, pan: { x, y } };
      return;
    }
    const from = drawn.current;
    const start = Math.max(lastFrameAt.current, performance.now() - 16);
    const step = (now: number) => {
      const elapsed = Math.min(1, Math.max(0, now - start) / DURATION_MS);
      const share = 1 - (1 - elapsed) ** 2;
      lastFrameAt.current = now;
      const towards = (begin: number, end: number) => (elapsed < 1 ? mixNumber(begin, end, share) : end);
      drawn.current = {
        zoom: towards(from.zoom, zoom),
        pan: { x: towards(from.pan.x, x), y: towards(from.pan.y, y) },
      };
      if (elapsed < 1) frame = requestAnimationFrame(step);
      // Left to itself, React would draw it only after this frame.
      flushSync(() => redraw(drawn.current));
    };
    let frame = requestAnimationFrame(step);
    return () => cancelAnimationFrame(frame);
  }, [zoom, x, y, glides]);

  return glides ? drawn.current : { zoom, pan: { x, y } };
}
