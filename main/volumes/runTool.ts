import { runHelper } from '../programs/index.ts';

export type Tool = 'diskutil' | 'powershell' | 'net';

// By their full paths: a program of the same name in the current folder is never run.
const windowsSystem = `${process.env.SystemRoot ?? 'C:\\Windows'}\\System32`;
const tools: Record<Tool, { file: string; limitMs: number }> = {
  diskutil: { file: '/usr/sbin/diskutil', limitMs: 5_000 },
  powershell: { file: `${windowsSystem}\\WindowsPowerShell\\v1.0\\powershell.exe`, limitMs: 10_000 },
  net: { file: `${windowsSystem}\\net.exe`, limitMs: 5_000 },
};

export function runTool(tool: Tool, args: readonly string[]): Promise<string> {
  const { file, limitMs } = tools[tool];
  return outputOf(file, args, limitMs);
}

/** Rejects when the program fails or takes too long. */
export async function outputOf(file: string, args: readonly string[], limitMs: number): Promise<string> {
  const run = await runHelper(file, args, { timeoutMs: limitMs });
  if (!run.ok) throw new Error(run.error);
  return decode(run.output);
}

/** A Japanese Windows prints in its old encoding, where a byte of a letter can look like a backslash. */
export function decode(output: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(output);
  } catch {
    return new TextDecoder('shift_jis').decode(output);
  }
}
