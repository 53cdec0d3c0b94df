/*
 * Checks the three answers of `pathExists`, first on real files and then with replaced access.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { pathExists } from './pathExists.ts';
import { realSystem, setVolumeSystem } from './system.ts';

afterEach(() => setVolumeSystem(realSystem));

const failing = (code: string) => () => Promise.reject(Object.assign(new Error(code), { code }));

it('distinguishes what is missing from what cannot be reached', async () => {
  expect(await pathExists(import.meta.dirname)).toBe(true);
  expect(await pathExists(`${import.meta.dirname}/nothing`)).toBe(false);
  // A path below a file fails with ENOTDIR instead of ENOENT, and is just as surely missing.
  expect(await pathExists(`${import.meta.filename}/nothing`)).toBe(false);
  setVolumeSystem({ ...realSystem, access: failing('EIO') });
  expect(await pathExists('/Volumes/Card')).toBeUndefined();
});

it('does not wait for a dead share, nor asks it twice at a time', async () => {
  let answer = () => {};
  const access = vi.fn(() => new Promise<void>((resolve) => (answer = resolve)));
  setVolumeSystem({ ...realSystem, access });
  // The limit of 20 ms ends the wait, not the question. That one stays open, so the second call
  // joins it and gets its answer.
  expect(await pathExists('/Volumes/nas', 20)).toBeUndefined();
  const second = pathExists('/Volumes/nas');
  expect(access).toHaveBeenCalledTimes(1);
  answer();
  expect(await second).toBe(true);
});
