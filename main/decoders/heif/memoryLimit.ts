import { readDisplayMemoryBudgetProfile } from '../../store/index.ts';

interface Waiting {
  bytes: number;
  start(): void;
}

const halfOfBudget = () => (readDisplayMemoryBudgetProfile().memoryCeilingMb / 2) * 2 ** 20;

/** Lets work begin, in the order in which it came, while all of it together keeps within a limit. */
export class MemoryLimit {
  readonly #readLimit: () => number;
  readonly #waiting: Waiting[] = [];
  #used = 0;

  /** The limit is read at each use. */
  constructor(readLimit = halfOfBudget) {
    this.#readLimit = readLimit;
  }

  get bytes(): number {
    return this.#readLimit();
  }

  /** Work that needs more than the limit runs alone. */
  async run<Result>(bytes: number, work: () => Promise<Result>): Promise<Result> {
    await new Promise<void>((start) => {
      this.#waiting.push({ bytes, start });
      this.#startNext();
    });
    try {
      return await work();
    } finally {
      this.#used -= bytes;
      this.#startNext();
    }
  }

  #startNext(): void {
    for (let next = this.#waiting[0]; next; next = this.#waiting[0]) {
      if (this.#used > 0 && this.#used + next.bytes > this.bytes) return;
      this.#waiting.shift();
      this.#used += next.bytes;
      next.start();
    }
  }
}
