import type { ChildProcess } from 'node:child_process';
import { type PoolOptions, ProcessPool } from './processPool.ts';
import { nodeEnvironment, nodeProgram, startProgram } from './startProgram.ts';

interface QuestionOptions {
  timeoutMs: number;
  signal?: AbortSignal;
}

/**
 * Processes that run one of our own helper scripts on Node. Each gets one message at a time and answers it with one. A
 * process that crashes or hangs fails its question only.
 */
export class HelperPool<Question extends object, Answer> {
  readonly #script: string;
  readonly #processes: ProcessPool<Answer>;

  constructor(script: string, options: PoolOptions<Answer>) {
    this.#script = script;
    this.#processes = new ProcessPool(options);
  }

  /** Rejects when the process ended without an answer, took too long, or the signal was aborted. */
  ask(question: Question, options: QuestionOptions): Promise<Answer> {
    return this.#processes.ask(
      () => startHelper(this.#script),
      (helper) => answerOf<Answer>(helper, question, options),
      options.signal,
    );
  }
}

function startHelper(script: string): ChildProcess {
  const helper = startProgram(nodeProgram(), [script], {
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
    // Lets messages carry bytes.
    serialization: 'advanced',
    env: nodeEnvironment(),
  });
  helper.on('error', (error) => console.warn(`[programs] ${script}:`, error));
  // An idle helper does not keep the application running.
  helper.unref();
  helper.channel?.unref();
  return helper;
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
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', cancel);
    helper.off('message', resolve).off('exit', ended).off('error', reject);
  }
}
