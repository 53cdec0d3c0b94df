/** So many files are asked about or changed at once: neither this window nor the others wait for long. */
const LOT = 500;

export function* lotsOf<Item>(items: readonly Item[], size = LOT): Generator<Item[]> {
  for (let start = 0; start < items.length; start += size) yield items.slice(start, start + size);
}
