import { clamp } from 'es-toolkit';
import { useEffect, useEffectEvent } from 'react';
import { useFileStore } from '../state/index.ts';
import type { GridLayout } from './layout/gridLayout.ts';
import type { GridScroll } from './layout/useGridScroll.ts';

/** Lets keyboard, viewer and editor move through the grid. */
export function useNavigation({ columnCount, rowCount }: GridLayout, scroll: GridScroll): void {
  useEffect(() => useFileStore.setState({ gridColumnCount: columnCount }), [columnCount]);

  const showRow = useEffectEvent((row: number) => {
    // The caller's row may refer to an earlier list.
    const wanted = clamp(Math.floor(row), 0, rowCount - 1);
    if (wanted >= 0) scroll.scrollToRow(wanted, 'nearest');
  });
  useEffect(() => {
    useFileStore.setState({ gridScrollToRow: (row) => showRow(row) });
    return () => useFileStore.setState({ gridScrollToRow: null });
  }, []);
}
