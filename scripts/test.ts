// Runs everything that decides whether a change is good. Each check says how it went; none hides another.
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { sampleMedia } from '../common/testing/sampleMedia.ts';

const sideBySide = {
  types: 'tsc -p . && tsc -p windows && tsc -p phone',
  lint: 'biome check',
  'import lines': 'depcruise common bridge main windows phone helpers local-shell scripts tests bench',
  'unit tests': 'vitest run --project unit --reporter dot',
  build: 'node scripts/build.ts',
};
/**
 * A piped command sees no terminal, so it is told whether this process has one.
 */
const colours = process.stdout.isTTY ? { FORCE_COLOR: '1' } : { NO_COLOR: '1' };

/**
 * `check` resolves to false for a failed command and does not reject, so one failure does not cut
 * the others short.
 */
const results = await Promise.all(
  Object.entries(sideBySide).map(([name, command]) => check(name, command, 'pipe')),
);
// Starts after the build and the other checks have ended, and prints directly as it runs.
results.push(await check('driven tests', 'vitest run --project driven', 'inherit'));

if (!existsSync(sampleMedia()))
  console.log('\nTests that need camera files were skipped: see tests/README.md.');
const failed = results.filter((passed) => !passed).length;
console.log(`\nChecks: ${results.length - failed} passed, ${failed} failed`);
// Setting the code, and not calling `process.exit`, lets pending output be written first.
process.exitCode = failed > 0 ? 1 : 0;

/** Output that is piped is shown when the check has ended, below its name. */
function check(name: string, command: string, output: 'pipe' | 'inherit'): Promise<boolean> {
  const start = performance.now();
  const run = spawn(command, {
    shell: true,
    stdio: ['ignore', output, output],
    env: { ...process.env, ...colours },
  });
  const printed: Buffer[] = [];
  // With 'inherit' there are no streams here, and `printed` stays empty.
  run.stdout?.on('data', (piece: Buffer) => printed.push(piece));
  run.stderr?.on('data', (piece: Buffer) => printed.push(piece));
  return new Promise((resolve) => {
    // Unlike 'exit', 'close' waits until the output has ended. A command killed by a signal has
    // the code null, and counts as failed.
    run.on('close', (code) => {
      const seconds = ((performance.now() - start) / 1000).toFixed(1);
      console.log(`\n${code === 0 ? '✓' : '✗'} ${name}, ${seconds} s`);
      process.stdout.write(Buffer.concat(printed));
      resolve(code === 0);
    });
  });
}
