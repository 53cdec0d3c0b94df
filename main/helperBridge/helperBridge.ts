// One JSON record to a line, both ways: {id, command, params} to the helper, and {id, success, data, error} back,
// in any order.
import type { ChildProcess } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { parseRecordJson } from '../../common/base/json.ts';
import {
  recordProcessMonitorEvent,
  startProcessUsageWatch,
  stopProcessUsageWatch,
} from '../monitor/index.ts';
import { programPath, startProgram } from '../programs/index.ts';
import { macSystem } from './macSystem.ts';

interface HelperKind {
  program: 'cloudkit-helper' | 'ai-helper';
  /** What the log calls it. */
  name: string;
  logTag: string;
  failures: {
    notRunning: string;
    /** For a refusal that gives no reason. */
    refused: string;
    exited: string;
    stopped: string;
    timedOut(command: string): string;
    /** Without it, a request that could not be written waits for the helper's exit or its own time-out. */
    notWritten?(reason: string): string;
  };
  /** Whether the end of its input is what tells it to finish its work. */
  closesInput?: boolean;
  onErrorOutput?(text: string): void;
}

interface PendingHelperRequest {
  resolve(data: unknown): void;
  reject(error: Error): void;
  timer: NodeJS.Timeout;
}

const TIMEOUT_MS = 30_000;

/** Owns one long-lived helper process. It never starts one by itself. */
export class HelperBridge {
  readonly #kind: HelperKind;
  readonly #pending = new Map<string, PendingHelperRequest>();
  #helper: ChildProcess | null = null;

  constructor(kind: HelperKind) {
    this.#kind = kind;
  }

  get available(): boolean {
    return this.#helper !== null;
  }

  /** Keeps a helper that can take requests, or launches one. Answers whether there is one. */
  start(): boolean {
    if (!macSystem()) return false;
    if (this.#helper?.stdin?.writable) return true;
    this.stop();
    const bin = programPath(this.#kind.program);
    if (bin) this.#launch(bin);
    else console.warn(`${this.#kind.logTag} Helper binary not found`);
    return this.available;
  }

  /** Fails every request that still waits. */
  stop(): void {
    const helper = this.#helper;
    if (!helper) return;
    this.#record('stop-request', { pid: helper.pid });
    stopProcessUsageWatch(this.#kind.program, helper.pid, 'stop-request');
    if (this.#kind.closesInput) helper.stdin?.end();
    // Without a number, the signal would go to our own group of processes.
    if (helper.pid !== undefined) helper.kill();
    this.#forgetHelper(this.#kind.failures.stopped);
  }

  /** Answers the reply's data, which is whatever the helper has written. */
  send(command: string, params: object = {}, timeoutMs = TIMEOUT_MS): Promise<unknown> {
    const { failures } = this.#kind;
    const helper = this.#helper;
    if (!helper) return Promise.reject(new Error(failures.notRunning));

    const { pid } = helper;
    const id = randomUUID();
    const { promise, resolve, reject } = Promise.withResolvers<unknown>();
    const timer = setTimeout(() => {
      this.#record('timeout', { pid, command, timeoutMs });
      this.#fail(id, failures.timedOut(command));
    }, timeoutMs);
    this.#pending.set(id, { resolve, reject, timer });
    helper.stdin?.write(`${JSON.stringify({ id, command, params })}\n`, (error) => {
      if (!error || !failures.notWritten) return;
      this.#record('write-error', { pid, command, message: error.message });
      this.#fail(id, failures.notWritten(error.message));
    });
    return promise;
  }

  #launch(bin: string): void {
    const { program, name, logTag } = this.#kind;
    this.#record('launch-request', { bin });
    const helper = tryToStart(bin, logTag);
    if (!helper) return;
    const { pid } = helper;
    helper.once('spawn', () => {
      this.#record('spawn', { pid, bin });
      startProcessUsageWatch(program, pid);
    });
    helper.once('exit', (code) => this.#noteExit(helper, code));
    // A program that can't be launched reports this and no exit.
    helper.on('error', (error) => {
      console.warn(`${logTag} Helper failed:`, error.message);
      this.#noteExit(helper, null);
    });
    helper.stdin?.on('error', (error) => console.warn(`${logTag} Helper takes no input:`, error.message));
    helper.stdout?.setEncoding('utf8').on(
      'data',
      byLine((line) => this.#takeReply(line)),
    );
    helper.stderr?.setEncoding('utf8').on('data', (text: string) => this.#noteErrorOutput(pid, text.trim()));
    this.#helper = helper;
    console.log(`${logTag} ${name} started`);
    this.#record('ready', { pid });
  }

  #takeReply(line: string): void {
    if (line.trim() === '') return;
    const reply = parseRecordJson(line);
    if (!reply) {
      console.warn(`${this.#kind.logTag} Failed to parse response:`, line);
      return;
    }
    const { id, success, data, error } = reply;
    if (typeof id !== 'string') return;
    if (success === true) this.#takeRequest(id)?.resolve(data);
    else this.#fail(id, (typeof error === 'string' && error) || this.#kind.failures.refused);
  }

  #noteErrorOutput(pid: number | undefined, message: string): void {
    if (message === '') return;
    console.log(`[${this.#kind.program}]`, message);
    this.#record('stderr', { pid, message });
    this.#kind.onErrorOutput?.(message);
  }

  #noteExit(helper: ChildProcess, code: number | null): void {
    stopProcessUsageWatch(this.#kind.program, helper.pid, 'exit');
    console.log(`${this.#kind.logTag} Helper exited with code ${code}`);
    this.#record('exit', { pid: helper.pid, code });
    // A helper that was stopped may end after its successor has begun.
    if (helper === this.#helper) this.#forgetHelper(this.#kind.failures.exited);
  }

  #forgetHelper(reason: string): void {
    this.#helper = null;
    for (const id of this.#pending.keys()) this.#fail(id, reason);
  }

  #fail(id: string, reason: string): void {
    this.#takeRequest(id)?.reject(new Error(reason));
  }

  /** Undefined for a request that has ended already. */
  #takeRequest(id: string): PendingHelperRequest | undefined {
    const request = this.#pending.get(id);
    clearTimeout(request?.timer);
    this.#pending.delete(id);
    return request;
  }

  #record(event: string, details: Record<string, unknown>): void {
    recordProcessMonitorEvent(this.#kind.program, event, details);
  }
}

/** Some refusals are thrown at once, such as that of a program for another processor. */
function tryToStart(bin: string, logTag: string): ChildProcess | null {
  try {
    return startProgram(bin, [], { stdio: 'pipe' });
  } catch (error) {
    console.warn(`${logTag} Helper failed:`, error);
    return null;
  }
}

/** Cuts at line feeds only. Node's readline also cuts at separators that may stand inside a JSON text. */
function byLine(take: (line: string) => void): (text: string) => void {
  let unfinished = '';
  return (text) => {
    const lines = text.split('\n');
    lines[0] = unfinished + lines[0];
    unfinished = lines.pop() ?? '';
    for (const line of lines) take(line);
  };
}
