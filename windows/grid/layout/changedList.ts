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

interface ListPlace {
  offset: number;
  /** By how many places the files stand further on than they should: a list is scrolled by whole rows. */
  rest: number;
}

/** Another list is shown from its top, or so that the selected file stays as high in the view as it was. */
export function placeInOtherList(files: Files, view: ListView): ListPlace {
  const { selectedPath = '', columnCount, offset, rowHeight } = view;
  const row = resolveVisibleGridRow(selectedPath, files, columnCount);
  if (row === null) return { offset: 0, rest: 0 };
  const rowBefore = resolveVisibleGridRow(selectedPath, view.files, columnCount) ?? row;
  const moved = { ...view, offset: offset + (row - rowBefore) * rowHeight };
  return { offset: offsetOfRow(row, 'nearest', moved), rest: 0 };
}

/** When files have come or gone, the list is shown so that those in view stay there. */
export function placeInSameList(files: Files, view: ListView, rest: number): ListPlace {
  const { selectedPath = '', columnCount, offset, viewHeight, rowHeight } = view;
  const rowsOf = (list: Files, from: number) =>
    rowsInView(from, viewHeight, rowHeight, Math.ceil(list.length / columnCount));
  const { first, last } = rowsOf(view.files, offset);
  const firstPlace = first * columnCount;
  const inView = view.files.slice(firstPlace, (last + 1) * columnCount).map(({ filePath }) => filePath);
  const showsSelected = inView.includes(selectedPath);
  // Whoever looks at the top sees what comes there.
  if (offset <= 0 && !showsSelected) return { offset, rest: 0 };

  const places = placeOfMost(inView, files, firstPlace) - firstPlace + rest;
  const rows = Math.round(places / columnCount);
  const next = { offset: offset + rows * rowHeight, rest: places - rows * columnCount };

  const now = rowsOf(files, next.offset);
  const row = showsSelected ? resolveVisibleGridRow(selectedPath, files, columnCount) : null;
  const hasSlippedOut = row === now.first - 1 || row === now.last + 1;
  return hasSlippedOut ? { ...next, offset: offsetOfRow(row, 'nearest', { ...view, ...next }) } : next;
}

/** Where the files begin now that stood together. The few that went elsewhere don't count. */
function placeOfMost(paths: readonly string[], files: Files, placeBefore: number): number {
  const places = new Map(paths.map((path) => [path, -1]));
  files.forEach(({ filePath }, place) => {
    if (places.has(filePath)) places.set(filePath, place);
  });
  const beginnings = [...places.values()]
    .filter((place) => place >= 0)
    .map((place, placeAmongThem) => place - placeAmongThem)
    .sort((one, other) => one - other);
  return beginnings[beginnings.length >> 1] ?? placeBefore;
}
