/*
 * Runs openWith for each platform on whatever machine the tests run, with a small program that
 * appends its arguments to `received`, one line of JSON per start. A copy of it named `open` does
 * the work of the macOS tool. Tests that count starts delete `received` first, since it is shared.
 */
import { existsSync, readFileSync, rmSync } from 'node:fs';
import path from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { writeProgram } from '../../../common/testing/programs.ts';
import { makeTemporaryFolder } from '../../../common/testing/temporaryFolder.ts';
import { openWith } from './openWith.ts';

const folder = makeTemporaryFolder();
const received = path.join(folder, 'received');
/**
 * Blanks, quotes, `$()` and a semicolon mean something to a shell. They have to arrive unchanged.
 */
const files = ['/photos/$(id) "a".jpg', '/photos/b; c.jpg'];

/** A program that notes its arguments. As "open" it knows every application but the missing one. */
const notesArguments = `
const { appendFileSync } = require('node:fs');
const given = process.argv.slice(2);
if (given[1] === '/missing.app') {
  console.error('Unable to find application');
  process.exit(1);
}
appendFileSync(${JSON.stringify(received)}, JSON.stringify(given) + '\\n');`;
const viewer = writeProgram(path.join(folder, 'my viewer'), notesArguments);

beforeAll(() => {
  writeProgram(path.join(folder, 'open'), notesArguments);
  // The folder stands first in PATH, so that its `open` is found before the one of macOS.
  vi.stubEnv('PATH', folder + path.delimiter + process.env.PATH);
});
afterAll(() => vi.unstubAllEnvs());

/** The arguments of each start. */
async function startsOf(count: number): Promise<string[][]> {
  // Each line ends with a line break, so the last piece after the split is empty or a line still
  // being written, and is dropped.
  const lines = () => (existsSync(received) ? readFileSync(received, 'utf8').split('\n').slice(0, -1) : []);
  // openWith resolves once a program is started, which is before it has noted anything.
  await vi.waitUntil(() => lines().length === count, 10_000);
  return lines().map((line) => JSON.parse(line));
}

it.each([
  ['darwin', '/Applications/Viewer.app', ['-a', '/Applications/Viewer.app', ...files]],
  ['win32', viewer, files],
  ['linux', viewer, files],
] as const)('opens all files at once on %s', async (platform, app, args) => {
  rmSync(received, { force: true });
  await openWith(platform, app, files);
  expect(await startsOf(1)).toEqual([args]);
});

it('starts the program again on Windows for files that its command line has no room for', async () => {
  rmSync(received, { force: true });
  // Each path has 104 to 106 characters, and 3 more are counted for a blank and quotes. Together
  // that is 43,490, too much for one command line of 32,000 but not for two.
  const many = Array.from({ length: 400 }, (_, index) => `/photos/${'x'.repeat(90)}/${index}.jpg`);
  await openWith('win32', viewer, many);
  const starts = await startsOf(2);
  // Both programs run at the same time and may write in either order, so the files are compared
  // sorted.
  expect(starts.flat().sort()).toEqual(many.sort());
  for (const given of starts) expect(given.join('" "').length).toBeLessThan(32_767);
});

it.each([
  ['darwin', 'Unable to find application'],
  ['win32', 'ENOENT'],
] as const)('says why an application does not start on %s', async (platform, reason) => {
  // On macOS the reason is what `open` wrote to its error output; on Windows it is the error of
  // the failed start itself.
  await expect(openWith(platform, '/missing.app', files)).rejects.toThrow(reason);
});
