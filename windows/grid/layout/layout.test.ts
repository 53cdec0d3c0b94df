/*
 * Pins down the arithmetic of the grid with plain numbers: how cards fill a width, which rows are
 * drawn, where the view goes when its list changes, and how a list taller than an element scrolls.
 * Nothing is rendered; the last two groups share a fixed view or range that their cases start
 * from.
 */
import { clamp } from 'es-toolkit';
import { describe, expect, it } from 'vitest';
import { type ListView, positionInOtherList, positionInSameList } from './changedList.ts';
import { gridLayout } from './gridLayout.ts';
import { offsetOfRow, rowsInView, rowsToKeep } from './rows.ts';
import { elementHeight, type ScrollPosition, scrollPositionAt, shiftAfterScroll } from './scrollPosition.ts';

// At 1000 px the padding leaves 968, and (968 + 12) / (220 + 12) gives 4 columns. At 33 px a
// single pixel of room still makes a column; at 32 none is left, and the fallback has no rows.
it.each([
  [1000, 220, 10, { columnCount: 4, columnWidth: 233, rowHeight: 179, rowCount: 3 }],
  [1200, 220, 10, { columnCount: 5, columnWidth: 224, rowHeight: 174, rowCount: 2 }],
  [33, 120, 2, { columnCount: 1, columnWidth: 1, rowHeight: 49, rowCount: 2 }],
  [32, 120, 2, { columnCount: 1, columnWidth: 120, rowHeight: 200, rowCount: 0 }],
])('%d px wide, with cards of %d px, %d files stand in whole columns', (width, card, files, expected) => {
  expect(gridLayout(width, card, files)).toEqual(expected);
});

describe('rows', () => {
  // A view of 800 px touches five rows of 200 at offset 199, but exactly four at 200.
  it.each([
    [0, { first: 0, last: 3 }],
    [199, { first: 0, last: 4 }],
    [200, { first: 1, last: 4 }],
    [99_999, { first: 9, last: 9 }],
  ])('in view from %d px on', (offset, expected) => {
    expect(rowsInView(offset, 800, 200, 10)).toEqual(expected);
  });

  // The pairs are the rows drawn, in view, wanted and expected. In the second case rows 0 to 4 are
  // no longer wanted, so 5 to 12 remain.
  it.each([
    ['one that has just come into view', [0, 9], [5, 10], [0, 20], [0, 10]],
    ['those far behind no longer', [0, 9], [8, 12], [5, 15], [5, 12]],
    ['none of another part of the list', [0, 9], [50, 54], [44, 60], [50, 54]],
  ])('keeps what is drawn: %s', (_, ...given) => {
    const [drawn, inView, wanted, expected] = given.map(([first = 0, last = 0]) => ({ first, last }));
    if (drawn && inView && wanted) expect(rowsToKeep(drawn, inView, wanted)).toEqual(expected);
  });

  // Row 15 ends at 3200, and 3200 + 16 of padding - 800 gives 2416. Row 100 starts at 20,000, less
  // 300 to centre it.
  it.each([
    ['in view stays', 12, 2000],
    ['just above comes to the top', 9, 1800],
    ['just below comes to the bottom, with the gap that follows it', 15, 2416],
    ['from afar comes to the middle', 100, 19_700],
  ])('one %s', (_, row, expected) => {
    const view = { offset: 2000, viewHeight: 800, rowHeight: 200 };
    expect(offsetOfRow(row, 'nearest', view)).toBe(expected);
  });
});

describe('a list that changes', () => {
  const files = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, index) => ({ filePath: String(from + index) }));
  const before = files(0, 100);
  // Names from 1000 on never collide with those in `before`.
  const added = (count: number) => files(1000, 1000 + count);
  const without = (...paths: number[]) => before.filter(({ filePath }) => !paths.includes(Number(filePath)));
  /** Files 40 to 55 are in view. */
  const view: Omit<ListView, 'selectedPath'> = {
    files: before,
    columnCount: 4,
    offset: 1000,
    viewHeight: 400,
    rowHeight: 100,
  };

  // File 48 moves from row 12 to row 7, so the offset drops by five rows to 500.
  it.each([
    ['from its top while nothing is selected', undefined, before.toReversed(), 0],
    ['from its top when the selected file has gone', '48', without(48), 0],
    ['with the selected file as high in the view', '48', files(20, 100), 500],
    ['with the selected file in the middle when it was far away', '0', before.toReversed(), 2250],
  ])('shows another list %s', (_, selectedPath, changed, offset) => {
    expect(positionInOtherList(changed, { ...view, selectedPath }).offset).toBe(offset);
  });

  // Eight files above make two rows, hence 1200. With file 40 sorted to the end, the median start
  // is 39, and a shift of -1 rounds to no rows. One file above pushes 55 to row 14, just below the
  // view, so it is scrolled back in.
  it.each([
    ['files come above', '48', [...added(8), ...before], 1200],
    ['files go above', undefined, files(8, 100), 800],
    ['files come below', '48', [...before, ...added(8)], 1000],
    ['files in view go', undefined, without(40, 41, 42, 43, 44, 45), 1000],
    ['many come after the first in view', '40', [...files(0, 41), ...added(40), ...files(41, 100)], 1000],
    ['the first one in view is sorted to the end', '40', [...without(40), ...files(40, 41)], 1000],
    ['the selected file would slip out', '55', [...added(1), ...before], 1116],
  ])('shows the same files when %s', (_, selectedPath, changed, offset) => {
    expect(positionInSameList(changed, { ...view, selectedPath }, 0).offset).toBe(offset);
  });

  // One file is a quarter of a row and rounds to no movement. Only because `rest` is handed on do
  // 40 files add up to ten rows, or 1000 px.
  it('does not drift while files come one by one', () => {
    let [changed, position] = [before, { offset: view.offset, rest: 0 }];
    for (let count = 1; count <= 40; count++) {
      const next = [...added(count), ...before];
      const now = { ...view, ...position, files: changed, selectedPath: undefined };
      [changed, position] = [next, positionInSameList(next, now, position.rest)];
    }
    expect(position.offset).toBe(2000);
  });

  it('lets files come in at the top while nothing is selected there', () => {
    const atTop = { ...view, offset: 0 };
    const changed = [...added(8), ...before];
    expect(positionInSameList(changed, { ...atTop, selectedPath: '48' }, 0).offset).toBe(0);
    // File 2 is selected and in view, so it is followed two rows down even from the top.
    expect(positionInSameList(changed, { ...atTop, selectedPath: '2' }, 0).offset).toBe(200);
  });
});

describe('a list higher than any element can be', () => {
  const range = { listHeight: 50_400_000, viewHeight: 800 };
  const end = range.listHeight - range.viewHeight;
  // Plays the browser's part: `scrollTop` stops at the ends of the element, and the shift turns it
  // into an offset in the list.
  const scrolled = (from: ScrollPosition, by: number) => {
    const lowest = elementHeight(range.listHeight) - range.viewHeight;
    const scrollTop = clamp(from.scrollTop + by, 0, lowest);
    return scrollTop + shiftAfterScroll(scrollTop, from, range);
  };

  it('is reached everywhere, its last row included', () => {
    for (const share of [0, 0.003, 0.25, 0.5, 0.985, 0.999, 1]) {
      const { scrollTop, shift } = scrollPositionAt(share * end, range);
      expect(scrollTop + shift).toBeCloseTo(share * end);
      expect(scrollTop).toBeGreaterThanOrEqual(0);
      expect(scrollTop).toBeLessThanOrEqual(elementHeight(range.listHeight) - range.viewHeight);
    }
  });

  it('moves by as much as the wheel, up to the very end', () => {
    for (const offset of [5000, 20_000_000, end - 3000])
      expect(scrolled(scrollPositionAt(offset, range), 120)).toBe(offset + 120);
    expect(scrolled(scrollPositionAt(end - 100, range), 100)).toBe(end);
  });

  it('goes where its scroll bar is dragged', () => {
    const top = scrollPositionAt(0, range);
    // Unlike the wheel, a long drag counts as a share of the way: 15 million px lead to about half
    // of 50.4 million.
    expect(scrolled(top, 15_000_000) / range.listHeight).toBeCloseTo(0.5, 3);
    expect(scrolled(top, 50_000_000)).toBe(end);
  });
});
