/** Browsers end every element at 33,554,428 px, which a large library in few columns exceeds. */
const TALLEST = 30_000_000;
/** Parts of such a list. While one of them is scrolled through, list and scroll bar move alike. */
const PARTS = 100;
/** Wheels and keys scroll less at a time, a dragged scroll bar more. */
const LEAP = 10_000;

export interface ScrollRange {
  listHeight: number;
  viewHeight: number;
}

/** Where the element is scrolled to, and how much further down the list is. */
export interface ScrollPlace {
  scrollTop: number;
  shift: number;
}

export const elementHeight = (listHeight: number) => Math.min(listHeight, TALLEST);

/** The place that shows the list from the given offset on. */
export function placeAt(offset: number, { listHeight, viewHeight }: ScrollRange): ScrollPlace {
  const longest = Math.max(0, listHeight - viewHeight);
  const reached = Math.min(longest, Math.max(0, offset));
  const missing = listHeight - elementHeight(listHeight);
  const part = missing > 0 ? Math.min(PARTS - 1, Math.floor((reached / longest) * PARTS)) : 0;
  const shift = Math.round((missing * part) / (PARTS - 1));
  return { scrollTop: reached - shift, shift };
}

/** How much further down the list is than its element, once that was scrolled from a known place. */
export function shiftAfterScroll(
  scrollTop: number,
  before: ScrollPlace,
  { listHeight, viewHeight }: ScrollRange,
): number {
  const missing = listHeight - elementHeight(listHeight);
  if (missing === 0) return 0;
  const share = scrollTop / (elementHeight(listHeight) - viewHeight);
  const hasLeapt = Math.abs(scrollTop - before.scrollTop) > LEAP || share <= 0 || share >= 1;
  return hasLeapt ? Math.round(Math.min(1, Math.max(0, share)) * missing) : before.shift;
}
