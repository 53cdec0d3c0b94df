import { useState } from 'react';
import type { VideoExtractRange } from '../../../common/video/frameExtraction.ts';
import type { Thumb } from './usePlayback.ts';

export interface RangeRow extends VideoExtractRange {
  id: number;
  /** Snapshots of the two ends. */
  startThumb?: Thumb;
  endThumb?: Thumb;
}

export interface Ranges {
  rows: RangeRow[];
  durationSec: number;
  add: () => void;
  change: (id: number, patch: Partial<RangeRow>) => void;
  remove: (id: number) => void;
}

const DEFAULT_LENGTH_SEC = 30;

export function useRanges(durationSec: number): Ranges {
  const newRow = (id: number) => ({ id, startSec: 0, endSec: Math.min(DEFAULT_LENGTH_SEC, durationSec) });
  // The clip's length may become known after the panel has opened. The first row follows it until it is changed.
  const [changed, setRows] = useState<RangeRow[]>();
  const rows = changed ?? [newRow(0)];
  return {
    rows,
    durationSec,
    add: () => setRows([...rows, newRow((rows.at(-1)?.id ?? 0) + 1)]),
    change: (id, patch) => setRows(rows.map((row) => (row.id === id ? { ...row, ...patch } : row))),
    remove: (id) => setRows(rows.filter((row) => row.id !== id)),
  };
}
