import { attempt } from 'es-toolkit';
import { messageOf } from '../../common/base/errors.ts';
import { startProgram, stopProgram } from './startProgram.ts';

export interface ProgramOptions {
  /** Infinity for a program that may take as long as it likes. */
  timeoutMs: number;
  /** Written to the program's standard input. */
  input?: string | Uint8Array;
  /** Ends the program when aborted. */
  signal?: AbortSignal;
  /** A program that prints more fails. */
  maxOutputBytes?: number;
  /** The application's own when missing. */
  env?: NodeJS.ProcessEnv;
  /** Where the program runs; the application's own when missing. */
  cwd?: string;
}

export interface ProgramFailure {
  ok: false;
  reason: 'not-found' | 'not-started' | 'timeout' | 'cancelled' | 'too-much-output' | 'failed';
  /** What the program said last, or what happened to it. */
  error: string;
  /** Null when the program did not end by itself. */
  exitCode: number | null;
  output: Buffer;
  /** The end of what it wrote to its error output. */
  errorOutput: string;
}

export type ProgramRun = { ok: true; output: Buffer; errorOutput: string } | ProgramFailure;

const MAX_OUTPUT_BYTES = 16 * 2 ** 20;
const ERROR_TAIL_LENGTH = 4_000;

/**
 * Runs a program to its end, without a shell. Takes the program's absolute path, or null for one that is not
 * installed, as `programPath` answers. Never rejects.
 */
export function runHelper(
  program: string | null,
  args: readonly string[],
  { timeoutMs, input, signal, env, cwd, maxOutputBytes = MAX_OUTPUT_BYTES }: ProgramOptions,
): Promise<ProgramRun> {
  const pieces: Buffer[] = [];
  let outputBytes = 0;
  let errorOutput = '';
  const failure = (reason: ProgramFailure['reason'], error: string, exitCode: number | null = null) =>
    ({ ok: false, reason, error, exitCode, output: Buffer.concat(pieces), errorOutput }) as const;

  if (program === null) return Promise.resolve(failure('not-found', 'The program is not installed'));
  if (signal?.aborted) return Promise.resolve(failure('cancelled', 'Cancelled'));

  // Some failures are thrown instead of reported, such as that of a broken executable on Windows.
  const [refusal, child] = attempt(() => startProgram(program, args, { stdio: 'pipe', env, cwd }));
  if (!child) return Promise.resolve(failure('not-started', messageOf(refusal)));

  return new Promise((resolve) => {
    let stopped: ProgramFailure | undefined;

    const settle = (run: ProgramRun) => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
      resolve(run);
    };
    const stop = (reason: ProgramFailure['reason'], error: string) => {
      if (stopped) return;
      const run = failure(reason, error);
      stopped = run;
      void stopProgram(child).then(() => settle(run));
    };
    const cancel = () => stop('cancelled', 'Cancelled');
    const timeOut = () => stop('timeout', `No answer within ${timeoutMs / 1000} s`);
    const timer = Number.isFinite(timeoutMs) ? setTimeout(timeOut, timeoutMs) : undefined;
    signal?.addEventListener('abort', cancel);

    child.stdout?.on('data', (piece: Buffer) => {
      outputBytes += piece.length;
      if (outputBytes > maxOutputBytes) stop('too-much-output', `Printed more than ${maxOutputBytes} bytes`);
      else pieces.push(piece);
    });
    child.stderr?.setEncoding('utf8').on('data', (piece: string) => {
      errorOutput = (errorOutput + piece).slice(-ERROR_TAIL_LENGTH);
    });
    // A program may end without having read everything.
    child.stdin?.on('error', () => {});
    child.stdin?.end(input);

    child.on('error', (error: NodeJS.ErrnoException) =>
      settle(failure(error.code === 'ENOENT' ? 'not-found' : 'not-started', error.message)),
    );
    child.on('close', (exitCode, endedBy) => {
      if (stopped) settle(stopped);
      else if (exitCode === 0) settle({ ok: true, output: Buffer.concat(pieces), errorOutput });
      else settle(failure('failed', errorOutput.trim() || `Ended with ${endedBy ?? exitCode}`, exitCode));
    });
  });
}
