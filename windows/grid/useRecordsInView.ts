import { useEffect } from 'react';
import { type DisplayFileEntry, inBackground, loadFullRecords, useFileStore } from '../state/index.ts';
import type { GridLayout } from './layout/gridLayout.ts';
import type { Rows } from './layout/rows.ts';

/** Has read what the cards show and the window starts without: focus points, and all that is known of trashed files. */
export function useRecordsInView(
  files: readonly DisplayFileEntry[],
  { columnCount }: GridLayout,
  { first, last }: Rows,
): void {
  const trashMode = useFileStore((store) => store.trashMode);
  const showsFocusPoints = useFileStore(({ showAfPoints }) => showAfPoints);
  useEffect(() => {
    if (!trashMode && !showsFocusPoints) return;
    const drawn = files.slice(first * columnCount, (last + 1) * columnCount);
    inBackground(loadFullRecords(drawn, { includesUnknown: trashMode }));
  }, [trashMode, showsFocusPoints, files, columnCount, first, last]);
}
