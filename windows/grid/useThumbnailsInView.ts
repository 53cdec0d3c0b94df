import { useEffect, useRef } from 'react';
import { type DisplayFileEntry, useFileStore, warmThumbnailDecodeBatch } from '../state/index.ts';
import type { GridLayout } from './layout/gridLayout.ts';
import { type Rows, withRowsAround } from './layout/rows.ts';

type Files = readonly DisplayFileEntry[];

/** Has thumbnails made first where the user looks, then around it. */
export function usePriorityHints(
  files: Files,
  { columnCount, rowCount }: GridLayout,
  rowsInView: Rows,
  rowsAround: number,
): void {
  const trashMode = useFileStore((store) => store.trashMode);
  const lastHint = useRef('');
  const { first, last } = rowsInView;

  useEffect(() => {
    if (trashMode || rowCount === 0) return;
    const wanted = withRowsAround({ first, last }, rowsAround, rowCount);
    // Nothing can be made of files that are out of reach.
    const pathsOf = (from: number, to: number) =>
      files
        .slice(from * columnCount, to * columnCount)
        .flatMap(({ filePath, isOffline }) => (isOffline ? [] : filePath));
    const paths = [
      ...pathsOf(first, last + 1),
      ...pathsOf(last + 1, wanted.last + 1),
      ...pathsOf(wanted.first, first),
    ];
    const hint = [wanted.first * columnCount, paths.length, paths[0], paths.at(-1)].join(':');
    if (paths.length === 0 || hint === lastHint.current) return;
    lastHint.current = hint;
    window.vexaAPI.prioritizeThumbnails(paths);
  }, [files, trashMode, columnCount, rowCount, first, last, rowsAround]);
}

const SECOND_WARMING_MS = 250;

/** Has the first thumbnails of a list decoded before anybody scrolls to them. */
export function useWarmStart(files: Files, startupCount: number, initialCount: number): void {
  const isQuiet = useFileStore(({ isScanning, trashMode }) => !isScanning && !trashMode);
  useEffect(() => {
    if (!isQuiet) return;
    const paths = files.slice(0, initialCount).map(({ filePath }) => filePath);
    void warmThumbnailDecodeBatch(paths, startupCount);
    const timer = setTimeout(warmThumbnailDecodeBatch, SECOND_WARMING_MS, paths, initialCount);
    return () => clearTimeout(timer);
  }, [files, isQuiet, startupCount, initialCount]);
}
