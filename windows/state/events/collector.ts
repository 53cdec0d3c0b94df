/** Collects what comes one by one, so that the store changes once for all of it. */
export function collector<Item>(waitMs: number, use: (items: Item[]) => void) {
  let items: Item[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  const flush = (): void => {
    clearTimeout(timer);
    timer = undefined;
    const collected = items;
    items = [];
    if (collected.length > 0) use(collected);
  };
  const add = (...added: readonly Item[]): void => {
    items.push(...added);
    timer ??= setTimeout(flush, waitMs);
  };
  return { add, flush };
}
