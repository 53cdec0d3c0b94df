/** Enough for all that a window shows at the same time, and for going back to what it showed before. */
const LIMIT = 8;

/**
 * Makes a function that memoizes the last few results by the identity of their dependencies, like `useMemo` outside a
 * component. A new result that `areEqual` to a cached one is replaced by that, so that nothing is rendered again.
 */
export function createMemoizer<Result>(areEqual: (some: Result, others: Result) => boolean = Object.is) {
  const cached: { dependencies: readonly unknown[]; result: Result }[] = [];

  const recompute = (compute: () => Result): Result => {
    const result = compute();
    return cached.find((entry) => areEqual(entry.result, result))?.result ?? result;
  };

  return (dependencies: readonly unknown[], compute: () => Result): Result => {
    const index = cached.findIndex((entry) => haveSameItems(entry.dependencies, dependencies));
    const [entry = { dependencies, result: recompute(compute) }] = index < 0 ? [] : cached.splice(index, 1);
    cached.unshift(entry);
    cached.length = Math.min(cached.length, LIMIT);
    return entry.result;
  };
}

export function haveSameItems(some: readonly unknown[], others: readonly unknown[]): boolean {
  return some.length === others.length && some.every((item, index) => item === others[index]);
}
