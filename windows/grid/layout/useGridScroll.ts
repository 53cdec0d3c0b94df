import { debounce } from 'es-toolkit';
import { useDeferredValue, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { GAP, type GridLayout, PADDING } from './gridLayout.ts';
import {
  offsetOfRow,
  type RowAlignment,
  type Rows,
  type RowView,
  rowsInView,
  rowsToKeep,
  withRowsAround,
} from './rows.ts';
import { elementHeight, type ScrollPosition, scrollPositionAt, shiftAfterScroll } from './scrollPosition.ts';

/** Scrolled by more than this share of the view at once, files pass too fast to be seen. */
const FAST_SCROLL_SHARE = 1 / 4;
const FAST_SCROLL_END_MS = 100;

export interface GridScroll {
  /** The height of the element in which the cards stand. */
  height: number;
  rowsInView: Rows;
  /** The rows in view and those around them, which are drawn when there is time. */
  drawnRows: Rows;
  /** Whether a row is only passed in fast scrolling, so that its pictures need not be loaded. */
  isPassing: (row: number) => boolean;
  topOfRow: (row: number) => number;
  /** Where in the list the user is. */
  view: () => RowView;
  scrollToOffset: (offset: number) => void;
  /** Scrolls to an offset in a list that is still being rendered. */
  drawAt: (offset: number) => void;
  scrollToRow: (row: number, position: RowAlignment) => void;
  /** To be called whenever the element has been scrolled. */
  follow: () => void;
  /** To be called when the scrolling has come to rest. */
  settle: () => void;
}

/** Tracks a scrolled element and computes which rows to draw in it. */
export function useGridScroll(
  scroller: HTMLElement | null,
  { rowHeight, rowCount }: GridLayout,
  viewHeight: number,
  rowsAround: number,
): GridScroll {
  const position = useRef<ScrollPosition>({ scrollTop: 0, shift: 0 });
  // The position that the cards were last drawn for. Scrolling within the same rows needs no render.
  const [drawnFor, setDrawnFor] = useState(position.current);
  // The rows whose pictures were loaded when fast scrolling began; undefined at other times.
  const [rowsBeforeFastScroll, setRowsBeforeFastScroll] = useState<Rows>();
  const [endFastScrollSoon] = useState(() =>
    debounce(() => setRowsBeforeFastScroll(undefined), FAST_SCROLL_END_MS),
  );
  // The position to scroll to once its cards are drawn.
  const [nextPosition, setNextPosition] = useState<ScrollPosition>();
  const range = { listHeight: rowCount * rowHeight + 2 * PADDING - GAP, viewHeight };

  const rowsAt = ({ scrollTop, shift }: ScrollPosition) =>
    rowsInView(scrollTop + shift - PADDING, viewHeight, rowHeight, rowCount);
  const looksSame = (some: ScrollPosition, other: ScrollPosition) =>
    some.shift === other.shift &&
    rowsAt(some).first === rowsAt(other).first &&
    rowsAt(some).last === rowsAt(other).last;

  const moveTo = (next: ScrollPosition) => {
    position.current = next;
    setDrawnFor((before) => (looksSame(before, next) ? before : next));
  };
  const offset = () => position.current.scrollTop + position.current.shift;
  const view = () => ({ offset: offset(), viewHeight, rowHeight });
  const scrollToOffset = (wanted: number) => {
    const next = scrollPositionAt(wanted, range);
    moveTo(next);
    if (scroller) scroller.scrollTop = next.scrollTop;
  };
  const follow = () => {
    if (!scroller) return;
    const { scrollTop } = scroller;
    const before = offset();
    moveTo({ scrollTop, shift: shiftAfterScroll(scrollTop, position.current, range) });
    if (Math.abs(offset() - before) > viewHeight * FAST_SCROLL_SHARE) noteFastScroll();
  };
  const noteFastScroll = () => {
    setRowsBeforeFastScroll((rows) => rows ?? drawnRows);
    endFastScrollSoon();
  };

  useLayoutEffect(() => {
    if (!scroller || !nextPosition) return;
    position.current = nextPosition;
    scroller.scrollTop = nextPosition.scrollTop;
  }, [scroller, nextPosition]);

  // The browser itself scrolls a list that has become too short for its position.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only these change where cards stand.
  useLayoutEffect(follow, [scroller, rowHeight, rowCount, viewHeight]);

  const inView = rowsAt(drawnFor);
  const wanted = rowsBeforeFastScroll ? inView : withRowsAround(inView, rowsAround, rowCount);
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
      rowsBeforeFastScroll !== undefined &&
      (row < rowsBeforeFastScroll.first || row > rowsBeforeFastScroll.last),
    topOfRow: (row) => PADDING + row * rowHeight - drawnFor.shift,
    view,
    scrollToOffset,
    drawAt(wanted) {
      const next = scrollPositionAt(wanted, range);
      setDrawnFor(next);
      setNextPosition(next);
    },
    scrollToRow: (row, alignment) => scrollToOffset(offsetOfRow(row, alignment, view())),
    follow() {
      const { first, last } = scroller
        ? rowsAt({ ...position.current, scrollTop: scroller.scrollTop })
        : inView;
      const isDrawn = first >= drawnRows.first && last <= drawnRows.last;
      // Render synchronously when the rows aren't drawn yet, so that no frame is blank.
      if (isDrawn) follow();
      else flushSync(follow);
    },
    settle() {
      const settled = scrollPositionAt(offset(), range);
      if (settled.shift !== position.current.shift) scrollToOffset(offset());
    },
  };
}
