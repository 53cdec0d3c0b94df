/**
 * One function that calls all the given ones (unsubscribe, cancel, stop): the last one first, each only once, and all
 * of them even if one throws.
 */
export function combineDisposers(disposers: readonly (() => void)[]): () => void {
  const stack = new DisposableStack();
  for (const dispose of disposers) stack.defer(dispose);
  return () => stack.dispose();
}
