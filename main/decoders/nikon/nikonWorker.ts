import { withTimeLimit } from '../../../common/base/withTimeLimit.ts';
import { type WorkerCommand, WorkerProcess } from './workerProcess.ts';

export interface WorkerRequest {
  command: WorkerCommand;
  args: readonly string[];
  /** Counts from when its turn has come. */
  timeoutMs: number;
  /** Whether the request goes ahead of the waiting ones that are not urgent. */
  isUrgent?: boolean;
  signal?: AbortSignal;
}

type WorkerAnswer = { status: 'done'; data: unknown } | { status: 'failed' | 'cancelled' };

interface Job extends WorkerRequest {
  program: string;
  answer(answer: WorkerAnswer): void;
}

const MAX_CRASHES = 3;
const LAUNCH_TIMEOUT_MS = 15_000;
const FAILED = { status: 'failed' } as const;
const CANCELLED = { status: 'cancelled' } as const;

/**
 * Keeps the SDK loaded, which takes longer than many a job. Jobs wait here and are sent one at a time, so ending the
 * process for one of them touches no other.
 */
export class NikonWorker {
  readonly #waiting: Job[] = [];
  #process: WorkerProcess | null = null;
  #isWorking = false;
  /** Since the last job that succeeded. */
  #crashes = 0;

  request(program: string, request: WorkerRequest): Promise<WorkerAnswer> {
    const { promise, resolve } = Promise.withResolvers<WorkerAnswer>();
    const job = { ...request, program, answer: resolve };
    const drop = () => {
      if (!this.#waiting.includes(job)) return;
      this.#waiting.splice(this.#waiting.indexOf(job), 1);
      resolve(CANCELLED);
    };
    const place = job.isUrgent
      ? this.#waiting.findLastIndex(({ isUrgent }) => isUrgent) + 1
      : this.#waiting.length;
    this.#waiting.splice(place, 0, job);
    job.signal?.addEventListener('abort', drop);
    void this.#work();
    return promise.finally(() => job.signal?.removeEventListener('abort', drop));
  }

  /** The next request starts the worker again. */
  async shutDown(): Promise<void> {
    if (this.#process?.isUsable) await this.#process.shutDown();
  }

  async #work(): Promise<void> {
    if (this.#isWorking) return;
    this.#isWorking = true;
    for (let job = this.#waiting.shift(); job; job = this.#waiting.shift()) job.answer(await this.#run(job));
    this.#isWorking = false;
  }

  async #run({ program, command, args, timeoutMs, signal }: Job): Promise<WorkerAnswer> {
    const worker = await this.#readyProcess(program);
    if (signal?.aborted) return CANCELLED;
    if (!worker) return FAILED;

    const cancel = () => {
      worker.record('cancel', { command });
      void worker.kill();
    };
    signal?.addEventListener('abort', cancel);
    const answer = await withTimeLimit(timeoutMs, worker.ask(command, args));
    signal?.removeEventListener('abort', cancel);
    if (signal?.aborted) return CANCELLED;

    if (answer === undefined) {
      worker.record('timeout', { command, timeoutMs });
      // The worker must not go on with a file that its caller is about to try in another way.
      await worker.kill();
    }
    if (answer?.success !== true) {
      console.warn(`[nikon-worker] "${command}" failed:`, answer?.error ?? 'no answer');
      return FAILED;
    }
    this.#crashes = 0;
    return { status: 'done', data: answer.data };
  }

  async #readyProcess(program: string): Promise<WorkerProcess | null> {
    if (this.#process?.isUsable) return this.#process;
    if (this.#crashes >= MAX_CRASHES) return null;
    const worker = this.#launch(program);
    this.#process = worker;
    if (!worker) return null;
    const isReady = await withTimeLimit(LAUNCH_TIMEOUT_MS, worker.ready);
    if (isReady === undefined) {
      worker.record('timeout', { command: 'launch', timeoutMs: LAUNCH_TIMEOUT_MS });
      this.#countCrash();
      await worker.kill();
    }
    return isReady ? worker : null;
  }

  #launch(program: string): WorkerProcess | null {
    try {
      return new WorkerProcess(program, () => this.#countCrash());
    } catch (error) {
      // Some systems refuse a damaged program at once.
      console.warn('[nikon-worker] could not be started:', error);
      this.#countCrash();
      return null;
    }
  }

  #countCrash(): void {
    if (++this.#crashes === MAX_CRASHES)
      console.warn('[nikon-worker] failed too often; off until the next start');
  }
}
