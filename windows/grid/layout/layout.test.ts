import { describe, expect, it } from 'vitest';
import { gridLayout } from './gridLayout.ts';
import { offsetOfRow, rowsInView, rowsToKeep } from './rows.ts';
import { elementHeight, placeAt, type ScrollPlace, shiftAfterScroll } from './scrollPlace.ts';

it.each([
  [1000, 220, 10, { columnCount: 4, columnWidth: 233, rowHeight: 179, rowCount: 3 }],
  [1200, 220, 10, { columnCount: 5, columnWidth: 224, rowHeight: 174, rowCount: 2 }],
  [33, 120, 2, { columnCount: 1, columnWidth: 1, rowHeight: 49, rowCount: 2 }],
  [32, 120, 2, { columnCount: 1, columnWidth: 120, rowHeight: 200, rowCount: 0 }],
])('%d px wide, with cards of %d px, %d files stand in whole columns', (width, card, files, expected) => {
  expect(gridLayout(width, card, files)).toEqual(expected);
});

describe('rows', () => {
  it.each([
    [0, { first: 0, last: 3 }],
    [199, { first: 0, last: 4 }],
    [200, { first: 1, last: 4 }],
    [99_999, { first: 9, last: 9 }],
  ])('in view from %d px on', (offset, expected) => {
    expect(rowsInView(offset, 800, 200, 10)).toEqual(expected);
  });

  it.each([
    ['one that has just come into view', [0, 9], [5, 10], [0, 20], [0, 10]],
    ['those far behind no longer', [0, 9], [8, 12], [5, 15], [5, 12]],
    ['none of another place', [0, 9], [50, 54], [44, 60], [50, 54]],
  ])('keeps what is drawn: %s', (_, ...given) => {
    const [drawn, inView, wanted, expected] = given.map(([first = 0, last = 0]) => ({ first, last }));
    if (drawn && inView && wanted) expect(rowsToKeep(drawn, inView, wanted)).toEqual(expected);
  });

  it.each([
    ['in view stays', 12, 2000],
    ['just above comes to the top', 9, 1800],
    ['just below comes to the bottom', 15, 2400],
    ['from afar comes to the middle', 100, 19_700],
  ])('one %s', (_, row, expected) => {
    const view = { offset: 2000, viewHeight: 800, rowHeight: 200 };
    expect(offsetOfRow(row, 'nearest', view)).toBe(expected);
  });
});

describe('a list higher than any element can be', () => {
  const range = { listHeight: 50_400_000, viewHeight: 800 };
  const end = range.listHeight - range.viewHeight;
  const scrolled = (from: ScrollPlace, by: number) => {
    const lowest = elementHeight(range.listHeight) - range.viewHeight;
    const scrollTop = Math.min(lowest, Math.max(0, from.scrollTop + by));
    return scrollTop + shiftAfterScroll(scrollTop, from, range);
  };

  it('is reached everywhere, its last row included', () => {
    for (const share of [0, 0.003, 0.25, 0.5, 0.985, 0.999, 1]) {
      const { scrollTop, shift } = placeAt(share * end, range);
      expect(scrollTop + shift).toBeCloseTo(share * end);
      expect(scrollTop).toBeGreaterThanOrEqual(0);
      expect(scrollTop).toBeLessThanOrEqual(elementHeight(range.listHeight) - range.viewHeight);
    }
  });

  it('moves by as much as the wheel, up to the very end', () => {
    for (const offset of [5000, 20_000_000, end - 3000])
      expect(scrolled(placeAt(offset, range), 120)).toBe(offset + 120);
    expect(scrolled(placeAt(end - 100, range), 100)).toBe(end);
  });

  it('goes where its scroll bar is dragged', () => {
    const top = placeAt(0, range);
    expect(scrolled(top, 15_000_000) / range.listHeight).toBeCloseTo(0.5, 3);
    expect(scrolled(top, 50_000_000)).toBe(end);
  });
});
