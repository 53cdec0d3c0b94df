/** Enough for all that a window shows at the same time, and for going back to what it showed before. */
const LIMIT = 8;

/**
 * Keeps the last results of some work with all that each was made from. While those are the very same, so is the
 * result: what is made from it need not be made again, and what shows it not be drawn again. Work that comes to an
 * equal result gives the one that is kept.
 */
export function createMemory<Result>(areEqual: (some: Result, others: Result) => boolean = Object.is) {
  const kept: { from: readonly unknown[]; result: Result }[] = [];

  const remake = (make: () => Result): Result => {
    const result = make();
    return kept.find((entry) => areEqual(entry.result, result))?.result ?? result;
  };

  return (from: readonly unknown[], make: () => Result): Result => {
    const place = kept.findIndex((entry) => haveSameItems(entry.from, from));
    const [entry = { from, result: remake(make) }] = place < 0 ? [] : kept.splice(place, 1);
    kept.unshift(entry);
    kept.length = Math.min(kept.length, LIMIT);
    return entry.result;
  };
}

export function haveSameItems(some: readonly unknown[], others: readonly unknown[]): boolean {
  return some.length === others.length && some.every((item, place) => item === others[place]);
}
