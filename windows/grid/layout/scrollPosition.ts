import { clamp } from 'es-toolkit';

/** Browsers end every element at 33,554,428 px, which a large library in few columns exceeds. */
const MAX_ELEMENT_HEIGHT = 30_000_000;
/**
 * A list that is too high for an element is shown in this many parts. Within a part, list and scroll bar move alike.
 */
const SEGMENTS = 100;
/** Only a dragged scroll bar moves this far at once; wheels and keys scroll less. */
const MIN_JUMP = 10_000;

interface ScrollRange {
  listHeight: number;
  viewHeight: number;
}

/** Where the element is scrolled to, and how much further down the list is. */
export interface ScrollPosition {
  scrollTop: number;
  shift: number;
}

export const elementHeight = (listHeight: number) => Math.min(listHeight, MAX_ELEMENT_HEIGHT);

/** The scroll position that shows the list from the given offset on. */
export function scrollPositionAt(offset: number, { listHeight, viewHeight }: ScrollRange): ScrollPosition {
  const longest = Math.max(0, listHeight - viewHeight);
  const reached = clamp(offset, 0, longest);
  const missing = listHeight - elementHeight(listHeight);
  const part = missing > 0 ? Math.min(SEGMENTS - 1, Math.floor((reached / longest) * SEGMENTS)) : 0;
  const shift = Math.round((missing * part) / (SEGMENTS - 1));
  return { scrollTop: reached - shift, shift };
}

/** The shift between list and element after scrolling from a known position. */
export function shiftAfterScroll(
  scrollTop: number,
  before: ScrollPosition,
  { listHeight, viewHeight }: ScrollRange,
): number {
  const missing = listHeight - elementHeight(listHeight);
  if (missing === 0) return 0;
  const share = scrollTop / (elementHeight(listHeight) - viewHeight);
  const hasLeapt = Math.abs(scrollTop - before.scrollTop) > MIN_JUMP || share <= 0 || share >= 1;
  return hasLeapt ? Math.round(clamp(share, 0, 1) * missing) : before.shift;
}
