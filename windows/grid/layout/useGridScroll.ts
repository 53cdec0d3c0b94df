import { useDeferredValue, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { GAP, type GridLayout, PADDING } from './gridLayout.ts';
import {
  offsetOfRow,
  type RowPlace,
  type Rows,
  type RowView,
  rowsInView,
  rowsToKeep,
  withRowsAround,
} from './rows.ts';
import { elementHeight, placeAt, type ScrollPlace, shiftAfterScroll } from './scrollPlace.ts';

/** Scrolled by more than this share of the view at once, files pass too fast to be seen. */
const RUSH = 1 / 4;
const RUSH_IS_OVER_MS = 100;

export interface GridScroll {
  /** Of the element in which the cards stand. */
  height: number;
  rowsInView: Rows;
  /** With those around the view, which are drawn when there is time. */
  drawnRows: Rows;
  /** Whether a row only rushes by, so that its pictures need not be loaded. */
  isPassing: (row: number) => boolean;
  topOfRow: (row: number) => number;
  /** Where in the list the user is. */
  view: () => RowView;
  scrollToOffset: (offset: number) => void;
  /** The same for a list that is only being drawn. */
  drawAt: (offset: number) => void;
  scrollToRow: (row: number, place: RowPlace) => void;
  /** To be called whenever the element has been scrolled. */
  follow: () => void;
  /** To be called when the scrolling has come to rest. */
  settle: () => void;
}

/** Follows a scrolled element and tells which rows to draw in it. */
export function useGridScroll(
  scroller: HTMLElement | null,
  { rowHeight, rowCount }: GridLayout,
  viewHeight: number,
  rowsAround: number,
): GridScroll {
  const place = useRef<ScrollPlace>({ scrollTop: 0, shift: 0 });
  // The place that the cards were last drawn for. Within the same rows, the element scrolls on without them.
  const [drawnFor, setDrawnFor] = useState(place.current);
  // The rows that had their pictures when the user began to rush through the list; undefined while nobody does.
  const [rowsBeforeRush, setRowsBeforeRush] = useState<Rows>();
  const rushEnd = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Where the element is to be once the cards are drawn that stand there.
  const [nextPlace, setNextPlace] = useState<ScrollPlace>();
  const range = { listHeight: rowCount * rowHeight + 2 * PADDING - GAP, viewHeight };

  const rowsAt = ({ scrollTop, shift }: ScrollPlace) =>
    rowsInView(scrollTop + shift - PADDING, viewHeight, rowHeight, rowCount);
  const looksSame = (some: ScrollPlace, other: ScrollPlace) =>
    some.shift === other.shift &&
    rowsAt(some).first === rowsAt(other).first &&
    rowsAt(some).last === rowsAt(other).last;

  const moveTo = (next: ScrollPlace) => {
    place.current = next;
    setDrawnFor((before) => (looksSame(before, next) ? before : next));
  };
  const offset = () => place.current.scrollTop + place.current.shift;
  const view = () => ({ offset: offset(), viewHeight, rowHeight });
  const scrollToOffset = (wanted: number) => {
    const next = placeAt(wanted, range);
    moveTo(next);
    if (scroller) scroller.scrollTop = next.scrollTop;
  };
  const follow = () => {
    if (!scroller) return;
    const { scrollTop } = scroller;
    const before = offset();
    moveTo({ scrollTop, shift: shiftAfterScroll(scrollTop, place.current, range) });
    if (Math.abs(offset() - before) > viewHeight * RUSH) rush();
  };
  const rush = () => {
    setRowsBeforeRush((rows) => rows ?? drawnRows);
    clearTimeout(rushEnd.current);
    rushEnd.current = setTimeout(setRowsBeforeRush, RUSH_IS_OVER_MS, undefined);
  };

  useLayoutEffect(() => {
    if (!scroller || !nextPlace) return;
    place.current = nextPlace;
    scroller.scrollTop = nextPlace.scrollTop;
  }, [scroller, nextPlace]);

  // A list that has become shorter may have been scrolled by that.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only these change where cards stand.
  useLayoutEffect(follow, [scroller, rowHeight, rowCount, viewHeight]);

  const inView = rowsAt(drawnFor);
  const wanted = rowsBeforeRush ? inView : withRowsAround(inView, rowsAround, rowCount);
  const drawn = {
    first: useDeferredValue(wanted.first, inView.first),
    last: useDeferredValue(wanted.last, inView.last),
  };
  const drawnRows = rowsToKeep(drawn, inView, wanted);
  return {
    height: elementHeight(range.listHeight),
    rowsInView: inView,
    drawnRows,
    isPassing: (row) =>
      rowsBeforeRush !== undefined && (row < rowsBeforeRush.first || row > rowsBeforeRush.last),
    topOfRow: (row) => PADDING + row * rowHeight - drawnFor.shift,
    view,
    scrollToOffset,
    drawAt(wanted) {
      const next = placeAt(wanted, range);
      setDrawnFor(next);
      setNextPlace(next);
    },
    scrollToRow: (row, rowPlace) => scrollToOffset(offsetOfRow(row, rowPlace, view())),
    follow() {
      const { first, last } = scroller ? rowsAt({ ...place.current, scrollTop: scroller.scrollTop }) : inView;
      const isDrawn = first >= drawnRows.first && last <= drawnRows.last;
      // At once where nothing is drawn yet: no frame shall show a place without its cards.
      if (isDrawn) follow();
      else flushSync(follow);
    },
    settle() {
      const settled = placeAt(offset(), range);
      if (settled.shift !== place.current.shift) scrollToOffset(offset());
    },
  };
}
