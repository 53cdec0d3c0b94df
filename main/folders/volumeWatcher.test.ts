import { accessSync, mkdirSync, renameSync } from 'node:fs';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { foldersAsVolumes, setVolumeSystem } from '../volumes/index.ts';
import { addRoot, rootsForLoad, startVolumeWatcher, stopVolumeWatcher } from './index.ts';
import { at, makeCard, openPage, sentEvents, volumesFolder, withVolumes } from './testing/exampleVolumes.ts';

withVolumes();

beforeEach(async () => {
  await addRoot(makeCard('Card', 'AAAA-1', []));
  // Answers at once, so that a check is over when the next step of a test begins.
  const access = async (file: string) => accessSync(file);
  setVolumeSystem({ ...foldersAsVolumes(volumesFolder()), access });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance'] });
  startVolumeWatcher();
});
afterEach(() => {
  stopVolumeWatcher();
  vi.useRealTimers();
});

const status = (folder: string, isOnline: boolean) =>
  `main volume-status-changed {"folderPath":"Volumes/${folder}/DCIM","isOnline":${isOnline}}`;

/**
 * Lets time pass. The windows have got these events since the last call, and no others: on a busy machine, a check may still
 * be under way when a call ends.
 */
async function expectIn(seconds: number, expected: string[]): Promise<void> {
  vi.advanceTimersByTime(seconds * 1000);
  // Other volumes are looked for on the real disk, in real time.
  for (let tries = 0; tries < 2000 && sentEvents.length < expected.length; tries++) await wait(10);
  await wait(10);
  expect(sentEvents.splice(0)).toEqual(expected);
}

it('reports a root soon after the start, and then only when something changes', async () => {
  await rootsForLoad(openPage('main'));
  await expectIn(2.9, []);
  await expectIn(0.1, [status('Card', true)]);
  await expectIn(60, []);

  renameSync(path.join(volumesFolder(), 'Card'), at('drawer'));
  await expectIn(30, [status('Card', false)]);
  renameSync(at('drawer'), path.join(volumesFolder(), 'Card 1'));
  await expectIn(30, [
    'main folder-path-updated {"oldPath":"Volumes/Card/DCIM","newPath":"Volumes/Card 1/DCIM"}',
    status('Card 1', true),
  ]);
  await expectIn(60, []);
});

it.each<[disk: string, answersAfterSeconds: number, expected: string[]]>([
  ['a disk that wakes slowly online', 8, []],
  ['a dead share offline', 25, [status('Card', false)]],
])('counts %s', async (_disk, answersAfterSeconds, expected) => {
  await rootsForLoad(openPage('main'));
  await expectIn(3, [status('Card', true)]);
  const access = () => new Promise<void>((resolve) => setTimeout(resolve, answersAfterSeconds * 1000));
  setVolumeSystem({ ...foldersAsVolumes(volumesFolder()), access });
  await vi.advanceTimersByTimeAsync(55_000);
  expect(sentEvents).toEqual(expected);
});

it('notices a mount before the next regular check', async () => {
  await rootsForLoad(openPage('main'));
  await expectIn(3, [status('Card', true)]);
  renameSync(path.join(volumesFolder(), 'Card'), at('drawer'));
  mkdirSync(path.join(volumesFolder(), 'Other'));
  for (let seconds = 0; seconds < 24 && sentEvents.length === 0; seconds += 1.5) {
    await wait(50);
    vi.advanceTimersByTime(1500);
  }
  expect(sentEvents).toEqual([status('Card', false)]);
});

it('starts no tools for a disk that stays away, until another comes', async () => {
  const system = foldersAsVolumes(volumesFolder());
  const run = vi.fn(system.run);
  setVolumeSystem({ ...system, run });
  const runsIn = async (minutes: number) => {
    run.mockClear();
    for (let checks = 0; checks < minutes * 2; checks++) await expectIn(30, []);
    return run.mock.calls.length;
  };
  await rootsForLoad(openPage('main'));
  await expectIn(3, [status('Card', true)]);
  renameSync(path.join(volumesFolder(), 'Card'), at('drawer'));
  await expectIn(30, [status('Card', false)]);

  await runsIn(3);
  // On a busy machine, the last search may still be under way.
  await wait(500);
  expect(await runsIn(5)).toBe(0);
  mkdirSync(path.join(volumesFolder(), 'Other'));
  expect(await runsIn(5)).toBeGreaterThan(0);
});

it('reports again what the main window could not hear', async () => {
  const page = openPage('main');
  await expectIn(3, [status('Card', true)]);
  await expectIn(30, [status('Card', true)]);
  await rootsForLoad(page);
  await expectIn(3, [status('Card', true)]);
  await expectIn(30, []);
  // The page was loaded anew.
  await rootsForLoad(page);
  await expectIn(3, [status('Card', true)]);
});

it('remembers nothing without windows, nor after it was stopped', async () => {
  await expectIn(30, []);
  await rootsForLoad(openPage('main'));
  await expectIn(30, [status('Card', true)]);

  stopVolumeWatcher();
  await expectIn(60, []);
  startVolumeWatcher();
  startVolumeWatcher();
  await expectIn(3, [status('Card', true)]);
});
