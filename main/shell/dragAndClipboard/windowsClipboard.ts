import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';
import { endProgram, startProgram } from '../../programs/index.ts';

const LIMIT_MS = 5_000;
const KEPT_MS = 5 * 60_000;

// On PCs with Smart App Control, or with a company's rules for scripts, PowerShell runs commands, but may not call .NET.
// It has read its input, in the old encoding of the console, before the script can choose another one. So each line has
// the character codes of a path.
const script = `
$ErrorActionPreference = 'Stop'
$files = foreach ($line in $input) { -join [char[]][int[]]($line -split ' ') }
Set-Clipboard -LiteralPath $files`;

const characterCodes = (filePath: string) =>
  filePath
    .split('')
    .map((character) => character.charCodeAt(0))
    .join(' ');

/** Waits for the next files. PowerShell can take seconds to start, and people paste right after copying. */
let ready: ChildProcess | undefined;

/** Fails with the reason when the clipboard does not take the files. */
export async function setWindowsFileDropList(filePaths: readonly string[]): Promise<void> {
  const powershell = ready ?? startPowershell();
  ready = undefined;
  const timer = setTimeout(() => endProgram(powershell), LIMIT_MS);
  try {
    powershell.stdin?.end(filePaths.map((filePath) => `${characterCodes(filePath)}\n`).join(''));
    const errorOutput = powershell.stderr ? text(powershell.stderr) : '';
    const [reason, [exitCode]] = await Promise.all([errorOutput, once(powershell, 'close')]);
    if (exitCode !== 0) throw new Error(reason.trim() || 'The clipboard did not take the files in time');
  } finally {
    clearTimeout(timer);
    keepOneReady();
  }
}

function keepOneReady(): void {
  if (ready) return;
  const powershell = startPowershell();
  const timer = setTimeout(() => ready === powershell && endProgram(powershell), KEPT_MS).unref();
  const forget = () => {
    clearTimeout(timer);
    if (ready === powershell) ready = undefined;
  };
  powershell.once('exit', forget).once('error', forget);
  if (powershell.pid !== undefined) ready = powershell;
}

/** It reads its input to the end before it runs the script. */
function startPowershell(): ChildProcess {
  // By its full path: a program of the same name in the current folder is never run.
  const program = `${process.env.SystemRoot ?? 'C:\\Windows'}\\System32\\WindowsPowerShell\\v1.0\\powershell.exe`;
  const powershell = startProgram(program, ['-NoProfile', '-STA', '-Command', script], {
    stdio: ['pipe', 'ignore', 'pipe'],
  });
  // When it ends before it has read everything, its exit code and error output give the reason.
  powershell.stdin?.on('error', () => {});
  return powershell;
}
