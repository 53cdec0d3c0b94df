import type { ChildProcess } from 'node:child_process';
import { endProgram, startProgram } from './startProgram.ts';

interface PoolOptions {
  /** How many processes may work side by side. */
  size: number;
  /** A process that had nothing to do for so long is ended. */
  idleMs: number;
}

interface QuestionOptions {
  timeoutMs: number;
  signal?: AbortSignal;
}

/**
 * Processes that run one of our own helper scripts on Node, and are kept for a while since their start takes time.
 * Each gets one message at a time and answers it with one. A process that crashes or hangs fails its question only.
 */
export class HelperPool<Question extends object, Answer> {
  readonly #script: string;
  readonly #options: PoolOptions;
  /** Each with the timer that will end it. */
  readonly #idle = new Map<ChildProcess, NodeJS.Timeout>();
  readonly #waiting: (() => void)[] = [];
  #free: number;

  constructor(script: string, options: PoolOptions) {
    this.#script = script;
    this.#options = options;
    this.#free = options.size;
  }

  /** Rejects when the process ended without an answer, took too long, or the signal was aborted. */
  async ask(question: Question, options: QuestionOptions): Promise<Answer> {
    if (this.#free > 0) this.#free--;
    else await new Promise<void>((resolve) => this.#waiting.push(resolve));
    try {
      options.signal?.throwIfAborted();
      const helper = this.#takeIdle() ?? this.#start();
      const answer = await answerOf<Answer>(helper, question, options);
      this.#keep(helper);
      return answer;
    } finally {
      const next = this.#waiting.shift();
      if (next) next();
      else this.#free++;
    }
  }

  #takeIdle(): ChildProcess | undefined {
    const helper = [...this.#idle.keys()].at(-1);
    if (helper) this.#forget(helper);
    return helper;
  }

  #keep(helper: ChildProcess): void {
    const end = () => {
      this.#forget(helper);
      endProgram(helper);
    };
    this.#idle.set(helper, setTimeout(end, this.#options.idleMs).unref());
  }

  #forget(helper: ChildProcess): void {
    clearTimeout(this.#idle.get(helper));
    this.#idle.delete(helper);
  }

  #start(): ChildProcess {
    const helper = startProgram(process.execPath, [this.#script], {
      stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
      // Electron's binary is a plain Node with this.
      env: { ...process.env, ELECTRON_RUN_AS_NODE: '1' },
    });
    helper.on('exit', () => this.#forget(helper));
    helper.on('error', (error) => console.warn(`[programs] ${this.#script}:`, error));
    // An idle helper does not keep the application running.
    helper.unref();
    helper.channel?.unref();
    return helper;
  }
}

async function answerOf<Answer>(
  helper: ChildProcess,
  question: object,
  { timeoutMs, signal }: QuestionOptions,
): Promise<Answer> {
  const { promise, resolve, reject } = Promise.withResolvers<Answer>();
  const ended = (exitCode: number | null, endedBy: string | null) =>
    reject(new Error(`The helper program ended with ${endedBy ?? exitCode}`));
  const cancel = () => reject(signal?.reason);
  const timer = setTimeout(() => reject(new Error(`No answer within ${timeoutMs / 1000} s`)), timeoutMs);
  signal?.addEventListener('abort', cancel);
  helper.on('message', resolve).on('exit', ended).on('error', reject);
  try {
    helper.send(question, (error) => error && reject(error));
    return await promise;
  } catch (error) {
    endProgram(helper);
    throw error;
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', cancel);
    helper.off('message', resolve).off('exit', ended).off('error', reject);
  }
}
