import type { ChildProcess } from 'node:child_process';
import { endProgram, stopProgram } from './startProgram.ts';

export interface PoolOptions<Answer> {
  /** How many processes may work side by side. */
  size: number;
  /** A process that had nothing to do for so long is ended. */
  idleMs: number;
  /** How many processes are kept with nothing to do. Without a number, all are. */
  mostIdle?: number;
  /** Whether a process is ended after this answer, such as one that has taken much memory. */
  endsAfter?(answer: Answer): boolean;
}

/** Processes that answer one question at a time, and are kept for a while since their start takes time. */
export class ProcessPool<Answer> {
  readonly #options: PoolOptions<Answer>;
  /** Each with the timer that will end it. */
  readonly #idle = new Map<ChildProcess, NodeJS.Timeout>();
  readonly #waiting: (() => void)[] = [];
  #free: number;

  constructor(options: PoolOptions<Answer>) {
    this.#options = options;
    this.#free = options.size;
  }

  /**
   * Has an idle process answer, or else a new one. A process that fails to answer is gone before this rejects; the others
   * are not touched.
   */
  async ask(
    start: () => ChildProcess,
    answerOf: (child: ChildProcess) => Promise<Answer>,
    signal?: AbortSignal,
  ): Promise<Answer> {
    if (this.#free > 0) this.#free--;
    else await new Promise<void>((resolve) => this.#waiting.push(resolve));
    try {
      signal?.throwIfAborted();
      const { endsAfter, mostIdle = Infinity } = this.#options;
      const child = this.#takeIdle() ?? this.#watch(start());
      try {
        const answer = await answerOf(child);
        if (endsAfter?.(answer) || this.#idle.size >= mostIdle) endProgram(child);
        else this.#keep(child);
        return answer;
      } catch (error) {
        await stopProgram(child);
        throw error;
      }
    } finally {
      const next = this.#waiting.shift();
      if (next) next();
      else this.#free++;
    }
  }

  #takeIdle(): ChildProcess | undefined {
    const child = [...this.#idle.keys()].at(-1);
    if (child) this.#forget(child);
    return child;
  }

  #watch(child: ChildProcess): ChildProcess {
    return child.on('exit', () => this.#forget(child));
  }

  #keep(child: ChildProcess): void {
    const end = () => {
      this.#forget(child);
      endProgram(child);
    };
    this.#idle.set(child, setTimeout(end, this.#options.idleMs).unref());
  }

  #forget(child: ChildProcess): void {
    clearTimeout(this.#idle.get(child));
    this.#idle.delete(child);
  }
}
