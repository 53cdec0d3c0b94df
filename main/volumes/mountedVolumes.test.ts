/*
 * Checks on a pretended Windows that a drive which never answers neither blocks the list of
 * volumes nor is asked anew at each look.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { listMountedVolumes, setVolumeSystem } from './index.ts';
import { realSystem } from './system.ts';

afterEach(() => {
  setVolumeSystem(realSystem);
  vi.useRealTimers();
});

it('does not ask a drive of Windows again and again whose server is away', async () => {
  vi.useFakeTimers();
  const mounted = ['C:\\', 'E:\\'];
  const access = vi.fn((drive: string) => {
    if (drive === 'Z:\\') return new Promise<void>(() => {});
    return mounted.includes(drive) ? Promise.resolve() : Promise.reject(new Error('ENOENT'));
  });
  setVolumeSystem({ ...realSystem, platform: 'win32', access, deviceOf: () => 1n });
  // The list is awaited only after the clock has moved: on fake timers, the time limit for `Z:\`
  // would not pass by itself.
  const look = async () => {
    const found = listMountedVolumes();
    await vi.advanceTimersByTimeAsync(30_000);
    return found;
  };
  // The number is the device's, from `deviceOf`.
  expect(await look()).toEqual(['C:\\ 1', 'E:\\ 1']);
  mounted.push('F:\\');
  expect(await look()).toEqual(['C:\\ 1', 'E:\\ 1', 'F:\\ 1']);
  const timesAsked = () => access.mock.calls.filter(([drive]) => drive === 'Z:\\').length;
  const before = timesAsked();
  await look();
  expect(timesAsked()).toBe(before);
});
