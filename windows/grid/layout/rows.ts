import { clamp } from 'es-toolkit';
import { PADDING } from './gridLayout.ts';

/** Rows of the grid, both included. */
export interface Rows {
  first: number;
  last: number;
}

/** The rows that a view of the given height shows; the first one alone when nothing fits. */
export function rowsInView(offset: number, viewHeight: number, rowHeight: number, rowCount: number): Rows {
  const lastRow = Math.max(0, rowCount - 1);
  const first = clamp(Math.floor(offset / rowHeight), 0, lastRow);
  const last = clamp(Math.ceil((offset + viewHeight) / rowHeight) - 1, first, lastRow);
  return { first, last };
}

export function withRowsAround({ first, last }: Rows, more: number, rowCount: number): Rows {
  return { first: Math.max(0, first - more), last: Math.min(Math.max(0, rowCount - 1), last + more) };
}

/**
 * The rows to draw at once: those in view, and the wanted rows around them that are drawn already. The remaining rows
 * around the view follow when there is time.
 */
export function rowsToKeep(drawn: Rows, inView: Rows, wanted: Rows): Rows {
  if (drawn.last < inView.first - 1 || drawn.first > inView.last + 1) return inView;
  return {
    first: Math.min(inView.first, Math.max(drawn.first, wanted.first)),
    last: Math.max(inView.last, Math.min(drawn.last, wanted.last)),
  };
}

/** How rows are looked at: from where on, how many, and how high they are. */
export interface RowView {
  offset: number;
  viewHeight: number;
  rowHeight: number;
}

export type RowAlignment = 'top' | 'middle' | 'nearest';

/** Where to scroll so that a row is seen. `nearest` leaves a row in view where it is, and centres one from afar. */
export function offsetOfRow(
  row: number,
  alignment: RowAlignment,
  { offset, viewHeight, rowHeight }: RowView,
): number {
  const top = row * rowHeight;
  const middle = top - (viewHeight - rowHeight) / 2;
  if (alignment === 'top') return top;
  if (alignment === 'middle') return middle;
  const end = top + rowHeight + PADDING - viewHeight;
  if (top > offset + 2 * viewHeight || top + rowHeight < offset - viewHeight) return middle;
  return clamp(offset, end, top);
}
