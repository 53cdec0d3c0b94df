import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { readdir, rm } from 'node:fs/promises';
import path from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { getAllCustomTagAssignments } from '../store/index.ts';
import { diskFolderOf, setVolumeSystem, volumeSystem } from '../volumes/index.ts';
import { addRoot, bringMarksAlong, ensureManagedFolderForPath, forgetMissingFiles } from './index.ts';
import { at, listAndMark, withVolumes } from './testing/exampleVolumes.ts';

vi.mock('node:fs/promises', { spy: true });
withVolumes();

const [photos, archive] = ['photos', 'archive'];
const photoIn = (folder: string) => at(folder, 'a.nef');

beforeEach(async () => {
  for (const root of [photos, archive]) {
    mkdirSync(at(root));
    await addRoot(at(root));
  }
  mkdirSync(at(photos, 'May'));
  await ensureManagedFolderForPath(at(photos, 'May'), at(photos));
  writeFileSync(photoIn('photos/May'), '');
  listAndMark(photoIn('photos/May'), at(photos));
});

it('keeps the tags of photos whose folder was moved to another root, and on from there', async () => {
  for (const [from, to] of [
    ['photos/May', 'archive/June'],
    ['archive/June', 'photos/July'],
  ] as const) {
    renameSync(at(from), at(to));
    await forgetMissingFiles(at(path.dirname(from)), [photoIn(from)]);
    await bringMarksAlong(at(path.dirname(from)), []);
  }
  expect(getAllCustomTagAssignments()).toEqual({ [photoIn('photos/July')]: ['t'] });
});

it('gives the search up when a share falls silent', async () => {
  await rm(at(photos, 'May'), { recursive: true, maxRetries: 5 });
  const lookedInto = (folder: string) => vi.mocked(readdir).mock.calls.some(([each]) => each === folder);
  const silent = [at(archive), diskFolderOf(at(archive))];
  const isSilent = (folder: unknown) => silent.includes(String(folder)) && lookedInto(at(archive));
  const never = () => new Promise<never>(() => {});
  const system = volumeSystem();
  setVolumeSystem({ ...system, access: (each) => (isSilent(each) ? never() : system.access(each)) });
  const { readdir: read } = await vi.importActual<typeof import('node:fs/promises')>('node:fs/promises');
  vi.mocked(readdir).mockClear();
  vi.mocked(readdir).mockImplementation(
    (...asked) => (isSilent(asked[0]) ? never() : read(...asked)) as never,
  );
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  onTestFinished(() => {
    vi.useRealTimers();
    vi.mocked(readdir).mockReset();
  });
  let isDone = false;
  const forgetting = forgetMissingFiles(at(photos), [photoIn('photos/May')]);
  void forgetting.finally(() => {
    isDone = true;
  });
  // Time passes only once the share is asked. On a busy machine, the other disks would seem silent, too.
  while (!isDone) await (lookedInto(at(archive)) ? vi.advanceTimersByTimeAsync(500) : nextTurn());
  expect(lookedInto(at(archive))).toBe(true);
});
