import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { type ProgramName, setProgramSystem, withProgramsOf } from '../../programs/index.ts';

export interface StandIns {
  /** Each start so far as [program, ...arguments], and each request of a worker as [program, 'worker', command, ...]. */
  calls(): string[][];
  /** Makes this process find them. The application finds them through the variable KIVOMA_PROGRAMS. */
  use(): void;
}

/** They are started by shell scripts. */
export const canUseStandIns = process.platform !== 'win32';

/**
 * Puts small programs into a folder that answer as the makers' helpers do, with a gradient of 96 x 64 pixels for any
 * file. A file whose name has "unsupported" is refused, "black" comes out black, "crash" ends a worker, and "hang" is
 * not finished until there is a file of its name with ".go" added.
 */
export function installStandIns(folder: string, programs: ProgramName[]): StandIns {
  const log = path.join(folder, 'calls.log');
  const script = path.join(import.meta.dirname, 'standInProgram.ts');
  mkdirSync(folder, { recursive: true });
  writeFileSync(log, '');
  for (const program of programs) {
    const command = [process.execPath, script, program, log].map((word) => `'${word}'`).join(' ');
    writeFileSync(path.join(folder, program), `#!/bin/sh\nexec ${command} "$@"\n`, { mode: 0o755 });
  }
  return {
    calls: () =>
      readFileSync(log, 'utf8')
        .split('\n')
        .filter(Boolean)
        .map((line) => JSON.parse(line)),
    use: () => setProgramSystem(withProgramsOf(folder)),
  };
}
