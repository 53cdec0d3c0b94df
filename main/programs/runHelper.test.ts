import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';
import { attempt } from 'es-toolkit';
import { expect, it, vi } from 'vitest';
import { isWindows } from '../../common/testing/platforms.ts';
import { type ProgramOptions, runHelper } from './runHelper.ts';
import { inTemporaryFolder } from './temporaryFolder.ts';

const node = (script: string, options: Partial<ProgramOptions> = {}) =>
  runHelper(process.execPath, ['-e', script], { timeoutMs: 10_000, ...options });

const startsAnother = `
  const { pid } = require('node:child_process').spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)']);
  console.log(pid);`;

function isRunning(pid: number): boolean {
  if (isWindows) return attempt(() => process.kill(pid, 0))[0] === null;
  const { stdout } = spawnSync('ps', ['-o', 'stat=', '-p', String(pid)], { encoding: 'utf8' });
  // An ended process can stay in the list as a "zombie".
  return stdout.trim() !== '' && !stdout.startsWith('Z');
}

it('hands over the input and both outputs', async () => {
  const input = 'é'.repeat(100_000);
  const run = await node("process.stdin.pipe(process.stdout); console.error('a warning')", { input });
  expect(run).toMatchObject({ ok: true, errorOutput: 'a warning\n' });
  expect(run.output.toString()).toBe(input);
});

it.each<[string, () => Promise<unknown>, object]>([
  [
    'fails',
    () => node("console.log('half'); console.error('no such lens'); process.exitCode = 3"),
    { reason: 'failed', error: 'no such lens', exitCode: 3, output: Buffer.from('half\n') },
  ],
  [
    'crashes',
    // Under Wine, Node takes many seconds to describe its own end.
    () => node('process.abort()', { timeoutMs: 60_000 }),
    { reason: 'failed', exitCode: isWindows ? 134 : null },
  ],
  ['is not installed', () => runHelper(null, [], { timeoutMs: 1000 }), { reason: 'not-found' }],
  ['is gone', () => runHelper('/nothing/here', [], { timeoutMs: 1000 }), { reason: 'not-found' }],
  [
    'is no program',
    () => runHelper(import.meta.filename, [], { timeoutMs: 1000 }),
    { reason: 'not-started' },
  ],
  ['cannot be given its arguments', () => node('\0'), { reason: 'not-started' }],
  [
    'prints without end',
    () => node("for (;;) console.log('x'.repeat(1000))", { maxOutputBytes: 5000 }),
    { reason: 'too-much-output' },
  ],
  [
    'closes its input unread',
    () => node('process.stdin.destroy()', { input: 'x'.repeat(1e6) }),
    { ok: true },
  ],
  ['was cancelled before', () => node('', { signal: AbortSignal.abort() }), { reason: 'cancelled' }],
])('says so when the program %s', async (_what, run, expected) => {
  expect(await run()).toMatchObject(expected);
});

/** Two programs have started by then, one after the other. Windows takes longer to do so. */
const STARTED_MS = isWindows ? 6000 : 1500;

it.each<[string, () => Partial<ProgramOptions>]>([
  ['timeout', () => ({ timeoutMs: STARTED_MS })],
  ['cancelled', () => ({ signal: AbortSignal.timeout(STARTED_MS) })],
])('on %s ends the program with those that it started', async (reason, options) => {
  const run = await node(startsAnother, options());
  expect(run).toMatchObject({ ok: false, reason });
  const grandchild = Number(run.output);
  expect(grandchild).toBeGreaterThan(0);
  await vi.waitFor(() => expect(isRunning(grandchild)).toBe(false));
});

it('leaves no program behind when the application ends', async () => {
  const startProgram = JSON.stringify(new URL('startProgram.ts', import.meta.url));
  const run = await node(`import(${startProgram}).then(({ startProgram }) => {
    const { pid } = startProgram(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { stdio: 'ignore' });
    process.stdout.write(String(pid), () => process.exit());
  })`);
  const left = Number(run.output);
  expect(left).toBeGreaterThan(0);
  await vi.waitFor(() => expect(isRunning(left)).toBe(false));
});

it('removes a temporary folder, also after a failure', async () => {
  let made = '';
  const step = inTemporaryFolder('kivo-test-', async (folder) => {
    made = folder;
    expect(existsSync(folder)).toBe(true);
    await wait(1);
    throw new Error('full');
  });
  await expect(step).rejects.toThrow('full');
  expect(existsSync(made)).toBe(false);
});

it('removes a temporary folder when the application ends meanwhile', async () => {
  const temporaryFolder = JSON.stringify(new URL('temporaryFolder.ts', import.meta.url));
  const run = await node(`import(${temporaryFolder}).then(({ inTemporaryFolder }) =>
    inTemporaryFolder('kivo-test-', (folder) => {
      process.stdout.write(folder, () => process.exit());
      return new Promise(() => {});
    }))`);
  const folder = run.output.toString();
  expect(folder).toContain('kivo-test-');
  expect(existsSync(folder)).toBe(false);
});
