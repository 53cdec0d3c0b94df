interface BatchLimits {
  /** How long the first item of a batch waits for others. */
  waitMs: number;
  /** A batch is passed on at once when it has reached this size. */
  flushAtSize?: number;
}

/** Collects items that come one by one and passes them on in batches. `flush` passes on what is waiting now. */
export function createBatcher<Item>(
  { waitMs, flushAtSize = Number.POSITIVE_INFINITY }: BatchLimits,
  onBatch: (batch: Item[]) => void,
) {
  let waiting: Item[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  function flush(): void {
    clearTimeout(timer);
    timer = undefined;
    const batch = waiting;
    waiting = [];
    if (batch.length > 0) onBatch(batch);
  }

  function add(...items: readonly Item[]): void {
    waiting.push(...items);
    if (waiting.length >= flushAtSize) flush();
    else timer ??= setTimeout(flush, waitMs);
  }

  return { add, flush };
}
