import { useEffect, useLayoutEffect, useRef } from 'react';
import { type DisplayFileEntry, useFileStore } from '../state/index.ts';
import type { GridLayout } from './layout/gridLayout.ts';
import type { GridScroll } from './layout/useGridScroll.ts';
import { resolveVisibleGridRow } from './resolveVisibleGridRow.ts';

type Files = readonly DisplayFileEntry[];

const QUIET_MS = 200;

/** Remembers for the next start where the user has scrolled to. Returns what is to be called after scrolling. */
export function useSavedPlace(
  files: Files,
  { columnCount, rowHeight, rowCount }: GridLayout,
  { view }: GridScroll,
): () => void {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const save = () => {
    const { trashMode, setGridScrollState } = useFileStore.getState();
    if (trashMode || rowCount === 0) return;
    const scrolledRows = view().offset / rowHeight;
    const row = Math.floor(scrolledRows);
    const top = files[row * columnCount];
    setGridScrollState(top?.filePath ?? null, top ? scrolledRows - row : 0);
  };
  const saveLater = () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(save, QUIET_MS);
  };

  // Another file may have come to the top.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the function is a new one at each drawing.
  useEffect(() => {
    saveLater();
    return () => clearTimeout(timer.current);
  }, [files, columnCount, rowHeight]);
  return saveLater;
}

/** Goes back to where the last run was left, once the files are there. */
export function useRestoredPlace(
  files: Files,
  { columnCount, rowHeight, rowCount }: GridLayout,
  { scrollToOffset }: GridScroll,
): void {
  const selectedPath = useFileStore((store) => store.pendingSelectedFilePath);
  const anchorPath = useFileStore((store) => store.pendingGridScrollAnchorFilePath);

  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolling is a new function at each drawing.
  useLayoutEffect(() => {
    const anchor = anchorPath ?? selectedPath;
    if (anchor === null || rowCount === 0) return;
    const ratio = useFileStore.getState().pendingGridScrollOffsetRatio;
    const row = resolveVisibleGridRow(anchor, files, columnCount);
    if (row !== null) scrollToOffset((row + ratio) * rowHeight);

    const selectedFile = files.find(({ filePath }) => filePath === selectedPath) ?? null;
    useFileStore.setState({
      selectedFile,
      selectedFiles: new Set(selectedFile && [selectedFile.filePath]),
      pendingSelectedFilePath: null,
      pendingGridScrollAnchorFilePath: null,
      pendingGridScrollOffsetRatio: 0,
      gridScrollAnchorFilePath: row === null ? null : anchor,
      gridScrollOffsetRatio: row === null ? 0 : ratio,
    });
  }, [files, columnCount, rowHeight, rowCount, selectedPath, anchorPath]);
}

/** What was drawn last, and the place of the file that came first in view then. */
interface Seen {
  thumbSize: number;
  layout: GridLayout;
  offset: number;
  firstPlace: number;
}

/** Keeps the selected file in view while thumbnails become larger or smaller, else the first one that was in view. */
export function useSteadyPlace(files: Files, layout: GridLayout, scroll: GridScroll): void {
  const thumbSize = useFileStore((store) => store.thumbSize);
  const before = useRef<Seen>({ thumbSize, layout, offset: 0, firstPlace: 0 });

  useLayoutEffect(() => {
    const seen = before.current;
    const isResized = seen.thumbSize !== thumbSize && seen.layout.columnCount > 0;
    const firstPlace = firstPlaceAt(scroll.view().offset, isResized ? seen.layout : layout, seen);
    if (isResized) {
      const selectedRow = rowOfSelected(files, layout.columnCount);
      const firstRow = Math.floor(firstPlace / layout.columnCount);
      if (selectedRow !== null) scroll.scrollToRow(selectedRow, 'middle');
      else if (firstRow > 0) scroll.scrollToRow(firstRow, 'top');
    }
    before.current = { thumbSize, layout, offset: scroll.view().offset, firstPlace };
  });
}

/** Unless the user has moved on since, it is the same: several sizes in a row don't carry the list away. */
function firstPlaceAt(offset: number, { columnCount, rowHeight }: GridLayout, seen: Seen): number {
  const isSame = offset === seen.offset && columnCount === seen.layout.columnCount;
  return isSame ? seen.firstPlace : Math.floor(offset / rowHeight) * columnCount;
}

function rowOfSelected(files: Files, columnCount: number): number | null {
  const { selectedFile } = useFileStore.getState();
  return selectedFile && resolveVisibleGridRow(selectedFile.filePath, files, columnCount);
}
