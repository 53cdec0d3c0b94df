import { clamp } from 'es-toolkit';

export const GAP = 6;
const MIN_OVERSCAN = 12;
/** Browsers end every element at 33,554,428 px, which a large library with high thumbnails exceeds. */
const MAX_ELEMENT_WIDTH = 30_000_000;

/** An offset is how far the list is scrolled, in pixels. */
export interface FilmstripLayout {
  count: number;
  itemWidth: number;
  stride: number;
  viewWidth: number;
  maxOffset: number;
  elementWidth: number;
  /** Pixels of the list for each pixel that the element scrolls; above 1 only for a list wider than elements can be. */
  scrollRatio: number;
}

export function filmstripLayout(count: number, itemHeight: number, viewWidth: number): FilmstripLayout {
  const itemWidth = Math.round(itemHeight * 1.4);
  const stride = itemWidth + GAP;
  const listWidth = Math.max(0, count * stride - GAP);
  const elementWidth = Math.min(listWidth, MAX_ELEMENT_WIDTH);
  const maxOffset = Math.max(0, listWidth - viewWidth);
  const scrollRatio = listWidth > elementWidth ? maxOffset / (elementWidth - viewWidth) : 1;
  return { count, itemWidth, stride, viewWidth, maxOffset, elementWidth, scrollRatio };
}

/** The items in view and those near it; `end` is the first that isn't drawn. */
export function drawnItems({ count, stride, viewWidth }: FilmstripLayout, offset: number) {
  const overscan = Math.max(MIN_OVERSCAN, Math.ceil(viewWidth / stride));
  return {
    first: Math.max(0, Math.floor(offset / stride) - overscan),
    end: Math.min(count, Math.ceil((offset + Math.max(viewWidth, stride)) / stride) + overscan),
  };
}

export const offsetCentring = ({ stride, itemWidth, viewWidth, maxOffset }: FilmstripLayout, index: number) =>
  clamp(index * stride + itemWidth / 2 - viewWidth / 2, 0, maxOffset);

export const isWhollyInView = (
  { stride, itemWidth, viewWidth }: FilmstripLayout,
  offset: number,
  index: number,
) => index * stride >= offset && index * stride + itemWidth <= offset + viewWidth;
