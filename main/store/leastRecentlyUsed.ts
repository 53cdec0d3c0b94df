/** A map that keeps what was used last: whatever exceeds the limit goes, the longest unused entry first. */
export class LeastRecentlyUsed<Entry> {
  #entries = new Map<string, Entry>();
  #size = 0;
  #limit: number;
  readonly #sizeOf: (entry: Entry) => number;

  constructor(limit: number, sizeOf: (entry: Entry) => number) {
    this.#limit = limit;
    this.#sizeOf = sizeOf;
  }

  get limit(): number {
    return this.#limit;
  }

  set limit(limit: number) {
    this.#limit = limit;
    this.#evict();
  }

  read(key: string): Entry | null {
    const entry = this.#entries.get(key);
    if (entry === undefined) return null;
    // A map lists its entries as they were added: the last one used belongs at the end.
    this.#entries.delete(key);
    this.#entries.set(key, entry);
    return entry;
  }

  write(key: string, entry: Entry): void {
    this.#remove(key);
    this.#entries.set(key, entry);
    this.#size += this.#sizeOf(entry);
    this.#evict();
  }

  values(): Entry[] {
    return [...this.#entries.values()];
  }

  clear(): void {
    this.#entries.clear();
    this.#size = 0;
  }

  #evict(): void {
    for (const key of this.#entries.keys()) {
      if (this.#size <= this.#limit) return;
      this.#remove(key);
    }
  }

  #remove(key: string): void {
    const entry = this.#entries.get(key);
    if (entry === undefined) return;
    this.#entries.delete(key);
    this.#size -= this.#sizeOf(entry);
  }
}
