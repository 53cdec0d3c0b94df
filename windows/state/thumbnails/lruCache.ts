/** Keeps what was used last. How much that is may change: it is asked at each use. */
export class LRUCache<Value> {
  readonly #entries = new Map<string, Value>();
  readonly #maximum: () => number;

  constructor(maximum: () => number) {
    this.#maximum = maximum;
  }

  get(key: string): Value | undefined {
    const value = this.#entries.get(key);
    if (value !== undefined) {
      this.#entries.delete(key);
      this.#entries.set(key, value);
    }
    return value;
  }

  has(key: string): boolean {
    return this.#entries.has(key);
  }

  set(key: string, value: Value): void {
    this.#entries.delete(key);
    this.#entries.set(key, value);
    this.trimToBudget();
  }

  delete(key: string): void {
    this.#entries.delete(key);
  }

  clear(): void {
    this.#entries.clear();
  }

  trimToBudget(): void {
    const maximum = this.#maximum();
    for (const oldest of this.#entries.keys()) {
      if (this.#entries.size <= maximum) return;
      this.#entries.delete(oldest);
    }
  }
}
