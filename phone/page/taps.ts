import type { Point } from '../../common/edit/matrix.ts';

export const pointOf = ({ clientX, clientY }: MouseEvent): Point => ({ x: clientX, y: clientY });

export const distanceBetween = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);

/** No finger keeps quite still. */
export const RESTING_PIXELS = 6;

/** A browser may follow a double tap with a double click of its own, at most so much later. */
const DOUBLE_CLICK_DELAY_MS = 450;

/** Acts once on two taps or a double click. Whoever knows what counts as a tap reports each. */
export function createDoubleTap(withinMs: number, withinPixels: number, act: (event: MouseEvent) => void) {
  let first: MouseEvent | undefined;
  let actedAt = -Infinity;
  return {
    tap(event: MouseEvent): void {
      const isSecond =
        first &&
        event.timeStamp - first.timeStamp < withinMs &&
        distanceBetween(pointOf(first), pointOf(event)) < withinPixels;
      first = isSecond ? undefined : event;
      if (!isSecond) return;
      event.preventDefault();
      actedAt = event.timeStamp;
      act(event);
    },
    doubleClick(event: MouseEvent): void {
      if (event.timeStamp - actedAt >= DOUBLE_CLICK_DELAY_MS) act(event);
    },
  };
}

/** A time until which something is ignored, so that the end of one gesture is not taken for another. */
export function createPause() {
  let until = 0;
  return {
    extend(ms: number): void {
      until = Math.max(until, performance.now() + ms);
    },
    isOn: () => performance.now() < until,
  };
}
