import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { link, lstat, rename, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { delay } from 'es-toolkit';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { moveWithoutOverwrite, renameWithoutOverwrite } from './putInPlace.ts';

vi.mock('node:fs/promises', async (original) => {
  const real = await original<typeof import('node:fs/promises')>();
  const { link, lstat, rename, rm } = real;
  return { ...real, link: vi.fn(link), lstat: vi.fn(lstat), rename: vi.fn(rename), rm: vi.fn(rm) };
});

const real = await vi.importActual<typeof import('node:fs/promises')>('node:fs/promises');

let folder: string;
const at = (name: string) => path.join(folder, name);
const failure = (code: string) => Object.assign(new Error(code), { code });
const contents = () => readdirSync(folder).map((name) => readFileSync(at(name), 'utf8'));

beforeEach(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'put-in-place-'));
  for (const name of ['a', 'b']) writeFileSync(at(name), name);
});
afterEach(() => {
  vi.resetAllMocks();
  rmSync(folder, { recursive: true });
});

it.each([true, false])(
  'gives a name to one of two that want it at once (disk with links: %s)',
  async (hasLinks) => {
    if (!hasLinks) vi.mocked(link).mockRejectedValue(failure('EPERM'));
    const ends = await Promise.allSettled(
      ['a', 'b'].map((name) => renameWithoutOverwrite(at(name), at('c'))),
    );
    expect(ends.filter(({ status }) => status === 'rejected')).toMatchObject([
      { reason: { code: 'EEXIST' } },
    ]);
    expect(contents().sort()).toEqual(['a', 'b']);
  },
);

it('replaces no file that is given the name by a link while another is renamed', async () => {
  vi.mocked(link).mockRejectedValueOnce(failure('EIO'));
  const ends: Promise<void>[] = [];
  vi.mocked(rename).mockImplementationOnce(async (...paths) => {
    ends.push(renameWithoutOverwrite(at('b'), at('c')));
    await delay(50);
    return real.rename(...paths);
  });
  await renameWithoutOverwrite(at('a'), at('c'));
  await expect(ends[0]).rejects.toMatchObject({ code: 'EEXIST' });
  expect(contents()).toEqual(['b', 'a']);
});

it('takes no name for free because the disk fails to answer', async () => {
  vi.mocked(lstat).mockRejectedValue(failure('EIO'));
  await expect(moveWithoutOverwrite(at('a'), at('b'))).rejects.toThrow('EIO');
  // The disk was away for a moment.
  vi.mocked(lstat).mockReset().mockRejectedValueOnce(failure('ENOENT'));
  await expect(moveWithoutOverwrite(at('a'), at('b'))).rejects.toThrow('ENOENT');
  expect(contents()).toEqual(['a', 'b']);
});

it('waits for a virus scanner, but replaces nothing that comes meanwhile', async () => {
  vi.mocked(rename).mockRejectedValueOnce(failure('EBUSY'));
  await moveWithoutOverwrite(at('a'), at('c'));
  expect(readFileSync(at('c'), 'utf8')).toBe('a');

  vi.mocked(rename).mockImplementationOnce(async () => {
    writeFileSync(at('d'), 'new');
    throw failure('EBUSY');
  });
  await expect(moveWithoutOverwrite(at('b'), at('d'))).rejects.toMatchObject({ code: 'EEXIST' });
  expect(contents()).toEqual(['b', 'a', 'new']);
});

it('has succeeded when the file is in place, though its temporary name is held', async () => {
  vi.mocked(rm).mockRejectedValue(failure('EBUSY'));
  await renameWithoutOverwrite(at('a'), at('c'));
  expect(readFileSync(at('c'), 'utf8')).toBe('a');
});
