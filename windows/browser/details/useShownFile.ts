import { useLayoutEffect, useState } from 'react';
import { type DisplayFileEntry, inBackground, useFileStore } from '../../state/index.ts';
import { isSelectedMetadataLoaded } from './autoLoadSelectedMetadata.ts';
import { loadNeighbours } from './loadNeighbours.ts';

/** A record that the library has is there within a few milliseconds. */
const METADATA_WAIT_MS = 50;

/**
 * The selected file. It follows the selection a moment late when that lets the details appear in one piece, in place of
 * row by row.
 */
export function useShownFile(): DisplayFileEntry | null {
  const selected = useFileStore((state) => state.selectedFile);
  const isReady = useFileStore(isSelectedMetadataLoaded);
  const [shown, setShown] = useState(selected);
  if (isReady && shown !== selected) setShown(selected);

  useLayoutEffect(() => {
    if (!selected) return;
    if (isReady) return inBackground(loadNeighbours(selected));
    const timer = setTimeout(setShown, METADATA_WAIT_MS, selected);
    return () => clearTimeout(timer);
  }, [selected, isReady]);

  return isReady ? selected : shown;
}
