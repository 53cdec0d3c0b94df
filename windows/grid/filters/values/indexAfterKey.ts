import { clamp } from 'es-toolkit';

const PAGE = 8;

/** The index of the row that a key moves to; undefined for keys that don't move. */
export function indexAfterKey(key: string, index: number, rowCount: number): number | undefined {
  const last = rowCount - 1;
  const indexByKey: Record<string, number> = {
    ArrowDown: index + 1,
    ArrowUp: index - 1,
    PageDown: index + PAGE,
    PageUp: index - PAGE,
    Home: 0,
    End: last,
  };
  const next = indexByKey[key];
  return next === undefined ? undefined : clamp(next, 0, Math.max(0, last));
}
