import { sumBy } from 'es-toolkit';
import type { TrashUnit } from '../../../../common/library/trash.ts';
import { formatEpochMsAsWallTime } from '../../../state/index.ts';

/** What was moved to the trash on one day, by the clock of this computer. */
export interface TrashDay {
  /** YYYY-MM-DD */
  date: string;
  units: TrashUnit[];
  fileCount: number;
}

/** Groups the units by day, in the order in which they are given. */
export function trashDays(units: readonly TrashUnit[]): TrashDay[] {
  const days = Map.groupBy(units, ({ deletedAt }) => formatEpochMsAsWallTime(deletedAt).slice(0, 10));
  return Array.from(days, ([date, units]) => ({
    date,
    units,
    fileCount: sumBy(units, ({ fileCount }) => fileCount),
  }));
}

const MEGABYTE = 1024 ** 2;
const GIGABYTE = 1024 ** 3;

/** A size that is short enough for a row of the folder panel. */
export function shortSize(bytes: number): string {
  if (bytes > GIGABYTE) return `${(bytes / GIGABYTE).toFixed(1)}G`;
  if (bytes > MEGABYTE) return `${Math.round(bytes / MEGABYTE)}M`;
  return `${Math.round(bytes / 1024)}K`;
}
