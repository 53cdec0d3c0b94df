import { existsSync, readFileSync, rmSync } from 'node:fs';
import path from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { writeProgram } from '../../../common/testing/programs.ts';
import { makeTemporaryFolder } from '../../../common/testing/temporaryFolder.ts';
import { openWith } from './openWith.ts';

const folder = makeTemporaryFolder();
const received = path.join(folder, 'received');
const files = ['/photos/$(id) "a".jpg', '/photos/b; c.jpg'];

/** A program that notes its arguments. As "open" it knows every application but the missing one. */
const notesArguments = `
const { renameSync, writeFileSync } = require('node:fs');
const received = ${JSON.stringify(received)};
const given = process.argv.slice(2);
if (given[1] === '/missing.app') {
  console.error('Unable to find application');
  process.exit(1);
}
writeFileSync(received + '.new', JSON.stringify(given));
renameSync(received + '.new', received);`;
const viewer = writeProgram(path.join(folder, 'my viewer'), notesArguments);

beforeAll(() => {
  writeProgram(path.join(folder, 'open'), notesArguments);
  vi.stubEnv('PATH', folder + path.delimiter + process.env.PATH);
});
afterAll(() => vi.unstubAllEnvs());

it.each([
  ['darwin', '/Applications/Viewer.app', ['-a', '/Applications/Viewer.app', ...files]],
  ['win32', viewer, files],
  ['linux', viewer, files],
] as const)('opens all files at once on %s', async (platform, app, args) => {
  rmSync(received, { force: true });
  await openWith(platform, app, files);
  await vi.waitUntil(() => existsSync(received));
  expect(JSON.parse(readFileSync(received, 'utf8'))).toEqual(args);
});

it.each([
  ['darwin', 'Unable to find application'],
  ['win32', 'ENOENT'],
] as const)('says why an application does not start on %s', async (platform, reason) => {
  await expect(openWith(platform, '/missing.app', files)).rejects.toThrow(reason);
});
