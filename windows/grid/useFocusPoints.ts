import { useEffect } from 'react';
import { type DisplayFileEntry, inBackground, loadFullRecords, useFileStore } from '../state/index.ts';
import type { GridLayout } from './layout/gridLayout.ts';
import type { Rows } from './layout/rows.ts';

/** Has the focus points of the cards read while they are shown: the window starts without them. */
export function useFocusPoints(
  files: readonly DisplayFileEntry[],
  { columnCount }: GridLayout,
  { first, last }: Rows,
): void {
  const areShown = useFileStore(({ showAfPoints }) => showAfPoints);
  useEffect(() => {
    if (areShown) inBackground(loadFullRecords(files.slice(first * columnCount, (last + 1) * columnCount)));
  }, [areShown, files, columnCount, first, last]);
}
