import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process';
import { constants, setPriority } from 'node:os';
import path from 'node:path';
import { openablePath } from './longPaths.ts';

const isWindows = process.platform === 'win32';
const running = new Set<ChildProcess>();
process.on('exit', () => running.forEach(endProgram));

/**
 * What runs our own scripts. On macOS Electron has a second binary for that: the Dock would show the application's own as
 * another application.
 */
export const nodeProgram = (): string =>
  process.platform === 'darwin' && 'helperExecPath' in process
    ? String(process.helperExecPath)
    : process.execPath;

/** Electron's binary is a plain Node with this. */
export const nodeEnvironment = (): NodeJS.ProcessEnv => ({ ...process.env, ELECTRON_RUN_AS_NODE: '1' });

/** Starts a program that does not outlive the application, and that gives way to the interface where that is cheap. */
export function startProgram(program: string, args: readonly string[], options: SpawnOptions): ChildProcess {
  const given = args.map((arg) => openablePath(arg));
  // Elsewhere than on Windows, "detached" makes a process group, which can be ended as a whole.
  const child = spawn(program, given, { ...options, detached: !isWindows, windowsHide: true });
  if (child.pid === undefined) return child;
  running.add(child);
  child.once('exit', () => running.delete(child));
  // Windows 10 gives programs of a lower priority only the slow cores of a processor that has two kinds.
  if (!isWindows) lowerPriority(child.pid);
  return child;
}

function lowerPriority(pid: number): void {
  try {
    setPriority(pid, constants.priority.PRIORITY_BELOW_NORMAL);
  } catch {
    // It has ended already, or the system does not allow it: both do no harm.
  }
}

/** A program that waits for a failing disk can't be ended: nobody waits for it longer than this. */
const KILL_GRACE_MS = 1_000;

/** Ends a program with all that it has started itself, and waits until it is gone and its memory free. */
export async function stopProgram(child: ChildProcess): Promise<void> {
  endProgram(child);
  if (child.pid === undefined || hasEnded(child)) return;
  const { promise, resolve } = Promise.withResolvers<void>();
  const timer = setTimeout(resolve, KILL_GRACE_MS);
  child.once('close', resolve);
  await promise;
  clearTimeout(timer);
}

const hasEnded = ({ exitCode, signalCode }: ChildProcess) => exitCode !== null || signalCode !== null;

/** Ends a program at once, with all that it has started itself. */
export function endProgram(child: ChildProcess): void {
  if (child.pid === undefined) return;
  if (isWindows) endOnWindows(child);
  else endProcessGroup(child.pid);
}

function endOnWindows(child: ChildProcess): void {
  // Windows soon gives the id of an ended process to another, which may be anybody's.
  if (hasEnded(child)) return;
  const taskkill = path.join(process.env.SystemRoot ?? 'C:\\Windows', 'System32', 'taskkill.exe');
  spawn(taskkill, ['/pid', String(child.pid), '/t', '/f'], { stdio: 'ignore', windowsHide: true })
    .on('error', (error) => console.warn(`[programs] could not end process ${child.pid}:`, error))
    // Where taskkill is missing or not allowed, at least the program itself ends.
    .on('close', () => child.kill());
}

function endProcessGroup(pid: number): void {
  try {
    process.kill(-pid, 'SIGKILL');
  } catch {
    // Nothing of it is left.
  }
}
