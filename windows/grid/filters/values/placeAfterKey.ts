const PAGE = 8;

/** Where a key leads in a list of so many rows; undefined for keys that don't move. */
export function placeAfterKey(key: string, place: number, rowCount: number): number | undefined {
  const last = rowCount - 1;
  const places: Record<string, number> = {
    ArrowDown: place + 1,
    ArrowUp: place - 1,
    PageDown: place + PAGE,
    PageUp: place - PAGE,
    Home: 0,
    End: last,
  };
  const next = places[key];
  return next === undefined ? undefined : Math.max(0, Math.min(last, next));
}
