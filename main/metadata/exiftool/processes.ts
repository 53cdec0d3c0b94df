import type { ChildProcess } from 'node:child_process';
import { ProcessPool, startProgram } from '../../programs/index.ts';

/** Stands alone behind every answer. */
const END_OF_ANSWER = /(^|\n)\{ready\}\r?\n$/;

interface Limits {
  timeoutMs: number;
  maxOutputBytes: number;
}

const processes = new ProcessPool({ size: 4, idleMs: 10_000 });

/**
 * What exiftool prints for these arguments. It is kept running for a while, since a start takes longer than twenty
 * answers. Rejects when it ends without an answer, prints too much or takes too long; other questions are not touched.
 */
export async function askExiftool(program: string, args: readonly string[], limits: Limits): Promise<string> {
  // They travel one to a line: a file name with a line break could bring arguments of its own.
  if (args.some((arg) => /[\r\n]/.test(arg))) throw new Error('exiftool is not given names with line breaks');
  return processes.ask(
    () => start(program),
    (child) => answerOf(child, args, limits),
  );
}

function start(program: string): ChildProcess {
  const child = startProgram(program, ['-stay_open', 'True', '-@', '-'], {
    stdio: ['pipe', 'pipe', 'ignore'],
  });
  child.stdout?.setEncoding('utf8');
  // It may end while it is written to. Its end is noticed below.
  child.stdin?.on('error', () => {});
  return child;
}

async function answerOf(
  child: ChildProcess,
  args: readonly string[],
  { timeoutMs, maxOutputBytes }: Limits,
): Promise<string> {
  const { promise, resolve, reject } = Promise.withResolvers<string>();
  let output = '';
  const collect = (piece: string) => {
    output += piece;
    if (output.length > maxOutputBytes)
      reject(new Error(`exiftool printed more than ${maxOutputBytes} bytes`));
    else if (END_OF_ANSWER.test(output.slice(-12))) resolve(output.replace(END_OF_ANSWER, ''));
  };
  const ended = () => reject(new Error('exiftool ended without an answer'));
  const timer = setTimeout(
    () => reject(new Error(`exiftool gave no answer within ${timeoutMs / 1000} s`)),
    timeoutMs,
  );
  child.stdout?.on('data', collect);
  child.on('exit', ended).on('error', reject);
  try {
    child.stdin?.write([...args, '-execute', ''].join('\n'));
    return await promise;
  } finally {
    clearTimeout(timer);
    child.stdout?.off('data', collect);
    child.off('exit', ended).off('error', reject);
  }
}
