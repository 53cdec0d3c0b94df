import { useEffect } from 'react';
import { type DisplayFileEntry, inBackground, loadFullRecords, useFileStore } from '../state/index.ts';
import type { GridLayout } from './layout/gridLayout.ts';
import type { Rows } from './layout/rows.ts';

/**
 * Loads the metadata that cards show but the window lacks after its start: focus points, and all metadata of trashed
 * files.
 */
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
