import { resolveVisibleGridRow } from '../resolveVisibleGridRow.ts';
import { offsetOfRow, type RowView, rowsInView } from './rows.ts';

type Files = readonly { filePath: string }[];

/** A list as the user saw it before it changed. */
export interface ListView extends RowView {
  files: Files;
  columnCount: number;
  /** The selected file, if it is still listed. */
  selectedPath: string | undefined;
}

interface ListPosition {
  offset: number;
  /** The shift, in files, that is left over because the list scrolls by whole rows only. */
  rest: number;
}

/** Where to scroll another list: to its top, or so that the selected file stays as high in the view as it was. */
export function positionInOtherList(files: Files, view: ListView): ListPosition {
  const { selectedPath = '', columnCount, offset, rowHeight } = view;
  const row = resolveVisibleGridRow(selectedPath, files, columnCount);
  if (row === null) return { offset: 0, rest: 0 };
  const rowBefore = resolveVisibleGridRow(selectedPath, view.files, columnCount) ?? row;
  const moved = { ...view, offset: offset + (row - rowBefore) * rowHeight };
  return { offset: offsetOfRow(row, 'nearest', moved), rest: 0 };
}

/** Where to scroll a list after files have come or gone, so that the files in view stay there. */
export function positionInSameList(files: Files, view: ListView, rest: number): ListPosition {
  const { selectedPath = '', columnCount, offset, viewHeight, rowHeight } = view;
  const rowsOf = (list: Files, from: number) =>
    rowsInView(from, viewHeight, rowHeight, Math.ceil(list.length / columnCount));
  const { first, last } = rowsOf(view.files, offset);
  const firstIndex = first * columnCount;
  const inView = view.files.slice(firstIndex, (last + 1) * columnCount).map(({ filePath }) => filePath);
  const showsSelected = inView.includes(selectedPath);
  // A list that is scrolled to the top stays there, so that new files are seen.
  if (offset <= 0 && !showsSelected) return { offset, rest: 0 };

  // While the first file in view keeps its index, the view stays. A stack that is taken apart may add any number of
  // files below.
  const isSameAbove = files[firstIndex]?.filePath === inView[0];
  const startIndex = isSameAbove ? firstIndex : medianStartIndex(inView, files, firstIndex);
  const shift = startIndex - firstIndex + rest;
  const rows = Math.round(shift / columnCount);
  const next = { offset: offset + rows * rowHeight, rest: shift - rows * columnCount };

  const now = rowsOf(files, next.offset);
  const row = showsSelected ? resolveVisibleGridRow(selectedPath, files, columnCount) : null;
  const hasSlippedOut = row === now.first - 1 || row === now.last + 1;
  return hasSlippedOut ? { ...next, offset: offsetOfRow(row, 'nearest', { ...view, ...next }) } : next;
}

/** The new start index of a run of files. The median ignores the few that were sorted elsewhere. */
function medianStartIndex(paths: readonly string[], files: Files, indexBefore: number): number {
  const indexByPath = new Map(paths.map((path) => [path, -1]));
  files.forEach(({ filePath }, index) => {
    if (indexByPath.has(filePath)) indexByPath.set(filePath, index);
  });
  const starts = [...indexByPath.values()]
    .filter((index) => index >= 0)
    .map((index, rank) => index - rank)
    .sort((one, other) => one - other);
  return starts[starts.length >> 1] ?? indexBefore;
}
