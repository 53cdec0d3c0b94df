import type { ChildProcess } from 'node:child_process';
import { ProcessPool, startProgram } from '../../programs/index.ts';

/** The line that ends every answer. */
const END_OF_ANSWER = /(^|\n)\{ready\}\r?\n$/;

interface Limits {
  timeoutMs: number;
  maxOutputBytes: number;
}

const processes = new ProcessPool<string>({ size: 4, idleMs: 10_000 });

/**
 * What exiftool prints for these arguments. It is kept running for a while, since a start takes longer than twenty
 * answers. Rejects when it ends without an answer, prints too much or takes too long; other questions are not touched.
 */
export async function askExiftool(program: string, args: readonly string[], limits: Limits): Promise<string> {
  // The arguments travel one to a line: a file name with a line break could bring further arguments.
  if (args.some((arg) => /[\r\n]/.test(arg))) throw new Error('exiftool is not given names with line breaks');
  return processes.ask(
    () => start(program),
    (child) => answerOf(child, args, limits),
  );
}

/**
 * Runs a program, and ends it when the third pipe closes: at the latest when the application is gone, however it ended.
 * exiftool itself waits for more questions after its input has closed, for ever.
 */
const UNTIL_PIPE_CLOSES = '(read -r _ <&3; kill 0) >/dev/null 2>&1 & exec "$@" 3<&-';

function start(program: string): ChildProcess {
  const command = [program, '-stay_open', 'True', '-@', '-'];
  if (process.platform !== 'win32') command.unshift('/bin/sh', '-c', UNTIL_PIPE_CLOSES, 'sh');
  const [first = program, ...args] = command;
  const child = startProgram(first, args, { stdio: ['pipe', 'pipe', 'ignore', 'pipe'] });
  const pipe = child.stdio[3];
  child.once('exit', () => pipe?.destroy());
  child.stdout?.setEncoding('utf8');
  // exiftool may end while it is written to, which `answerOf` notices by its exit.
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
