import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { canRunShellScripts } from '../../../common/testing/platforms.ts';
import { openWith } from './openWith.ts';

const folder = mkdtempSync(path.join(tmpdir(), 'open-with-'));
const received = path.join(folder, 'received');
const viewer = path.join(folder, 'my viewer');
const files = ['/photos/$(id) "a".jpg', '/photos/b; c.jpg'];

/** A program that notes its arguments. As "open" it knows every application but the missing one. */
function writeProgram(program: string): void {
  writeFileSync(
    program,
    `#!/bin/sh
[ "$2" = /missing.app ] && { echo "Unable to find application" >&2; exit 1; }
printf '%s\\n' "$@" > '${received}.new' && mv '${received}.new' '${received}'`,
  );
  chmodSync(program, 0o755);
}

beforeAll(() => {
  writeProgram(viewer);
  writeProgram(path.join(folder, 'open'));
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
});
afterAll(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

it.runIf(canRunShellScripts).each([
  ['darwin', '/Applications/Viewer.app', ['-a', '/Applications/Viewer.app', ...files]],
  ['win32', viewer, files],
  ['linux', viewer, files],
] as const)('opens all files at once on %s', async (platform, app, args) => {
  rmSync(received, { force: true });
  await openWith(platform, app, files);
  await vi.waitUntil(() => existsSync(received));
  expect(readFileSync(received, 'utf8')).toBe(`${args.join('\n')}\n`);
});

it.runIf(canRunShellScripts).each([
  ['darwin', 'Unable to find application'],
  ['win32', 'ENOENT'],
] as const)('says why an application does not start on %s', async (platform, reason) => {
  await expect(openWith(platform, '/missing.app', files)).rejects.toThrow(reason);
});
