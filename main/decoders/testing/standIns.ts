import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { writeProgram } from '../../../common/testing/programs.ts';
import { type ProgramName, setProgramSystem, withProgramsOf } from '../../programs/index.ts';

export interface StandIns {
  /** Each start so far as [program, ...arguments], and each request of a worker as [program, 'worker', command, ...]. */
  calls(): string[][];
  /** Makes this process find the stand-ins. The application finds them through the variable KIVOMA_PROGRAMS. */
  use(): void;
}

/**
 * Puts small programs into a folder that answer as the makers' helpers do, with a gradient of 96 x 64 pixels for any
 * file. A file whose name has "unsupported" is refused, "black" comes out black, "crash" ends a worker, and "hang" is
 * not finished until there is a file of its name with ".go" added.
 */
export function installStandIns(folder: string, programs: ProgramName[]): StandIns {
  const log = path.join(folder, 'calls.log');
  const script = JSON.stringify(new URL('standInProgram.ts', import.meta.url));
  mkdirSync(folder, { recursive: true });
  writeFileSync(log, '');
  for (const program of programs) {
    const given = JSON.stringify([program, log]);
    writeProgram(path.join(folder, program), `process.argv.splice(2, 0, ...${given}); import(${script});`);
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
