// One run of the SDK's helper as a worker. Both sides write JSON lines:
//
//   { "ready": true }                              once, when it has loaded the SDK
//   { "id", "command", "args" }                    a request; { "command": "shutdown" } ends it
//   { "id", "success", "data" or "error" }         the answer
import type { ChildProcess } from 'node:child_process';
import { createInterface } from 'node:readline';
import { parseRecordJson, type UnknownRecord } from '../../../common/base/json.ts';
import { withTimeLimit } from '../../../common/base/withTimeLimit.ts';
import {
  recordProcessMonitorEvent,
  startProcessUsageWatch,
  stopProcessUsageWatch,
} from '../../monitor/index.ts';
import { endProgram, startProgram } from '../../programs/index.ts';

export type WorkerCommand = 'decode' | 'list-pc' | 'info';

const SCOPE = 'nikon-worker';
const EXIT_WAIT_MS = 1500;

export class WorkerProcess {
  /** False when the process ended before it was ready. */
  readonly ready: Promise<boolean>;
  readonly #child: ChildProcess;
  readonly #ended = Promise.withResolvers<true>();
  readonly #waiting = new Map<unknown, (answer: UnknownRecord) => void>();
  #lastId = 0;
  #hasEnded = false;
  #wasStopped = false;

  /** `onCrash` is called when the process could not start or has ended unasked. */
  constructor(program: string, onCrash: () => void) {
    recordProcessMonitorEvent(SCOPE, 'launch-request', { program });
    const child = startProgram(program, ['--worker'], { stdio: 'pipe' });
    const ready = Promise.withResolvers<boolean>();
    this.#child = child;
    this.ready = ready.promise;

    const end = (event: 'error' | 'exit', details: UnknownRecord) => {
      if (this.#hasEnded) return;
      this.#hasEnded = true;
      this.record(event, details);
      stopProcessUsageWatch(SCOPE, child.pid, event);
      if (!this.#wasStopped) onCrash();
      ready.resolve(false);
      this.#ended.resolve(true);
    };
    child.on('error', (error) => end('error', { message: error.message }));
    child.on('exit', (code, signal) => end('exit', { code, signal }));
    child.on('spawn', () => {
      this.record('spawn');
      startProcessUsageWatch(SCOPE, child.pid);
    });
    // Writing fails only when the process has gone, which is told above.
    child.stdin?.on('error', () => {});
    child.stderr
      ?.setEncoding('utf8')
      .on('data', (text: string) => this.record('stderr', { text: text.trim() }));
    if (!child.stdout) return;
    createInterface(child.stdout).on('line', (line) => {
      const message = parseRecordJson(line);
      if (message?.ready === true) {
        this.record('ready');
        ready.resolve(true);
      } else if (message) this.#waiting.get(message.id)?.(message);
    });
  }

  get isUsable(): boolean {
    return !this.#hasEnded && !this.#wasStopped;
  }

  record(event: string, details: UnknownRecord = {}): void {
    recordProcessMonitorEvent(SCOPE, event, { pid: this.#child.pid, ...details });
  }

  /** Null when the process ended without an answer. */
  async ask(command: WorkerCommand, args: readonly string[]): Promise<UnknownRecord | null> {
    const id = ++this.#lastId;
    const answer = new Promise<UnknownRecord>((resolve) => this.#waiting.set(id, resolve));
    this.#child.stdin?.write(`${JSON.stringify({ id, command, args })}\n`);
    const first = await Promise.race([answer, this.#ended.promise]);
    this.#waiting.delete(id);
    return first === true ? null : first;
  }

  /** The only way to stop the SDK in the middle of its work. */
  async kill(): Promise<void> {
    this.#wasStopped = true;
    if (!this.#hasEnded) endProgram(this.#child);
    await withTimeLimit(EXIT_WAIT_MS, this.#ended.promise);
  }

  async shutDown(): Promise<void> {
    this.#wasStopped = true;
    this.record('stop-request');
    stopProcessUsageWatch(SCOPE, this.#child.pid, 'stop');
    // Its answer shows that the worker is between two jobs, and can end in order.
    await withTimeLimit(500, this.ask('info', []));
    this.#child.stdin?.end(`${JSON.stringify({ command: 'shutdown' })}\n`);
    if (!(await withTimeLimit(EXIT_WAIT_MS, this.#ended.promise))) await this.kill();
    this.record('stop-complete');
  }
}
