import { mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { canTellSpelling, isWindows } from '../../common/testing/platforms.ts';
import { spelledAsOnDisk } from './spelledAsOnDisk.ts';

const folder = mkdtempSync(path.join(tmpdir(), 'Spelling-'));
mkdirSync(path.join(folder, 'Été', 'May'), { recursive: true });
afterAll(() => rmSync(folder, { recursive: true }));
const inFolder = (...names: string[]) => path.join(folder, ...names);

it('keeps a path that is spelled as on the disk', async () => {
  expect(await spelledAsOnDisk(inFolder('Été', 'May'))).toBe(inFolder('Été', 'May'));
});

it.runIf(canTellSpelling).each([inFolder('été', 'MAY').toLowerCase(), inFolder('ÉTÉ', 'may').toUpperCase()])(
  'finds the spelling of %s',
  async (typed) => {
    expect(await spelledAsOnDisk(typed)).toBe(inFolder('Été', 'May'));
  },
);

it.skipIf(isWindows)('finds how accents are written on the disk', async () => {
  // Stands for a disk on which both lead to the same folder.
  mkdirSync(inFolder('\u304c'));
  symlinkSync(inFolder('\u304c'), inFolder('\u304b\u3099'));
  expect(await spelledAsOnDisk(inFolder('\u304b\u3099'))).toBe(inFolder('\u304c'));
});
