const MOST_AT_ONCE = 50;
const PAUSE_MS = 50;

/** Hands on in small lots what comes one by one: each waits for others, but not for long. */
export function inLots<Item>(handOn: (lot: Item[]) => void) {
  let lot: Item[] = [];
  let timer: NodeJS.Timeout | undefined;

  function flush(): void {
    clearTimeout(timer);
    timer = undefined;
    const full = lot;
    lot = [];
    if (full.length > 0) handOn(full);
  }

  function add(item: Item): void {
    lot.push(item);
    if (lot.length === MOST_AT_ONCE) flush();
    else timer ??= setTimeout(flush, PAUSE_MS);
  }

  return { add, flush };
}
