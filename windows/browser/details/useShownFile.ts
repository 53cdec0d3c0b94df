import { useLayoutEffect, useState } from 'react';
import { type DisplayFileEntry, inBackground, useFileStore } from '../../state/index.ts';
import { isOutOfReach } from './isOutOfReach.ts';
import { loadNeighbours } from './loadNeighbours.ts';
import { loadSelectedFileMetadata } from './loadSelectedFileMetadata.ts';
import { isFullRecord, recordOf } from './records.ts';

/** A record that the library has is there within a few milliseconds. */
const PATIENCE_MS = 50;

/**
 * The selected file, whose details are loaded. It follows the selection a moment late when that lets the details
 * appear in one piece, in place of row by row.
 */
export function useShownFile(): DisplayFileEntry | null {
  const selected = useFileStore((state) => state.selectedFile);
  const isReady = useFileStore(
    (state) =>
      !selected || isOutOfReach(state, selected) || isFullRecord(selected, recordOf(state, selected)),
  );
  const [shown, setShown] = useState(selected);
  if (isReady && shown !== selected) setShown(selected);

  useLayoutEffect(() => {
    if (!selected) return;
    void loadSelectedFileMetadata(selected);
    if (isReady) return inBackground(loadNeighbours(selected));
    const timer = setTimeout(setShown, PATIENCE_MS, selected);
    return () => clearTimeout(timer);
  }, [selected, isReady]);

  return isReady ? selected : shown;
}
