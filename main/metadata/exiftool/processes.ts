import type { ChildProcess } from 'node:child_process';
import { endProgram, startProgram } from '../../programs/index.ts';

/** How many may work side by side. */
const MOST_PROCESSES = 4;
const IDLE_MS = 10_000;
/** Stands alone behind every answer. */
const END_OF_ANSWER = /(^|\n)\{ready\}\r?\n$/;

interface Limits {
  timeoutMs: number;
  maxOutputBytes: number;
}

/** Each with the timer that will end it. */
const idle = new Map<ChildProcess, NodeJS.Timeout>();
const waiting: (() => void)[] = [];
let free = MOST_PROCESSES;

/**
 * What exiftool prints for these arguments. It is kept running for a while, since a start takes longer than twenty
 * answers. Rejects when it ends without an answer, prints too much or takes too long; other questions are not touched.
 */
export async function askExiftool(program: string, args: readonly string[], limits: Limits): Promise<string> {
  // They travel one to a line: a file name with a line break could bring arguments of its own.
  if (args.some((arg) => /[\r\n]/.test(arg))) throw new Error('exiftool is not given names with line breaks');
  if (free > 0) free--;
  else await new Promise<void>((resolve) => waiting.push(resolve));
  try {
    const child = takeIdle() ?? start(program);
    const answer = await answerOf(child, args, limits);
    keep(child);
    return answer;
  } finally {
    const next = waiting.shift();
    if (next) next();
    else free++;
  }
}

function start(program: string): ChildProcess {
  const child = startProgram(program, ['-stay_open', 'True', '-@', '-'], {
    stdio: ['pipe', 'pipe', 'ignore'],
  });
  child.stdout?.setEncoding('utf8');
  // It may end while it is written to. Its end is noticed below.
  child.stdin?.on('error', () => {});
  child.on('exit', () => forget(child));
  return child;
}

function takeIdle(): ChildProcess | undefined {
  const child = [...idle.keys()].at(-1);
  if (child) forget(child);
  return child;
}

function keep(child: ChildProcess): void {
  const end = () => {
    forget(child);
    endProgram(child);
  };
  idle.set(child, setTimeout(end, IDLE_MS).unref());
}

function forget(child: ChildProcess): void {
  clearTimeout(idle.get(child));
  idle.delete(child);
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
  } catch (error) {
    endProgram(child);
    throw error;
  } finally {
    clearTimeout(timer);
    child.stdout?.off('data', collect);
    child.off('exit', ended).off('error', reject);
  }
}
