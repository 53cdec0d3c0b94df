/** A map that drops its least recently used entries when their total size exceeds a budget. */
export class LruCache<Value> {
  /** A map iterates in the order of insertion, so the least recently used entry comes first. */
  readonly #entries = new Map<string, Value>();
  readonly #budget: () => number;
  readonly #sizeOf: (value: Value) => number;
  #size = 0;

  /** `budget` is read at every trim, so it may change. Without `sizeOf` it is a number of entries. */
  constructor(budget: () => number, sizeOf: (value: Value) => number = () => 1) {
    this.#budget = budget;
    this.#sizeOf = sizeOf;
  }

  get(key: string): Value | undefined {
    const value = this.#entries.get(key);
    if (value !== undefined) {
      this.#entries.delete(key);
      this.#entries.set(key, value);
    }
    return value;
  }

  /** Doesn't count as a use. */
  has(key: string): boolean {
    return this.#entries.has(key);
  }

  set(key: string, value: Value): void {
    this.delete(key);
    this.#entries.set(key, value);
    this.#size += this.#sizeOf(value);
    this.trimToBudget();
  }

  delete(key: string): void {
    const value = this.#entries.get(key);
    if (value !== undefined) this.#size -= this.#sizeOf(value);
    this.#entries.delete(key);
  }

  values(): Value[] {
    return [...this.#entries.values()];
  }

  clear(): void {
    this.#entries.clear();
    this.#size = 0;
  }

  /** Call it when the budget has shrunk. */
  trimToBudget(): void {
    const budget = this.#budget();
    for (const oldest of this.#entries.keys()) {
      if (this.#size <= budget) return;
      this.delete(oldest);
    }
  }
}
