/*
 * Checks how long loading a file waits for a slow disk, and when it leaves a file alone. The
 * status of a real file is delayed or altered for a single call, and a faked clock makes the
 * seconds pass at once.
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import sharp from 'sharp';
import { afterEach, expect, it, vi } from 'vitest';
import { isWindows } from '../../common/testing/platforms.ts';
import { at, withVolumes } from '../folders/testing/exampleVolumes.ts';
import { loadFile } from './loadFile.ts';

// Spying keeps the real functions, so only the calls prepared below behave differently.
vi.mock('node:fs/promises', { spy: true });
withVolumes();
afterEach(() => void vi.useRealTimers());

async function writeStill(): Promise<string> {
  const filePath = at('a.jpg');
  await sharp({ create: { width: 8, height: 6, channels: 3, background: 'grey' } }).toFile(filePath);
  return filePath;
}

/** Has the disk tell a file's status only after so many seconds. */
async function fallAsleep(filePath: string, seconds: number): Promise<void> {
  // Asked before the mock is set, or this call would use up the delayed answer itself.
  const status = await stat(filePath);
  // The clock is faked before the delay is created, so that the delay runs on it. Other timers
  // stay real, and so does the reading of files.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  vi.mocked(stat).mockReturnValueOnce(new Promise((resolve) => setTimeout(resolve, seconds * 1000, status)));
}

it('waits for a disk that wakes slowly, when nothing is known of the file yet', async () => {
  const filePath = await writeStill();
  await fallAsleep(filePath, 8);
  const loading = loadFile(filePath);
  await vi.advanceTimersByTimeAsync(8_000);
  expect((await loading).record).toMatchObject({ resolution: '8x6' });
});

it.skipIf(isWindows)('gives up after 20 seconds, whatever it has waited for', async () => {
  const filePath = at('a.jpg');
  // Opening a pipe for reading blocks while nobody writes, like a disk that never answers.
  execFileSync('mkfifo', [filePath]);
  // The status alone takes 15 of the 20 seconds, so the limit has to cover both waits together.
  await fallAsleep(filePath, 15);
  const loaded = vi.fn();
  void loadFile(filePath).then(loaded);
  await vi.advanceTimersByTimeAsync(18_000);
  vi.useRealTimers();
  await vi.waitFor(() => expect(loaded).toHaveBeenCalled());
  // Whoever reads a pipe waits until somebody has written into it.
  writeFileSync(filePath, '');
});

it('leaves a file in the cloud, unless somebody wants to see it', async () => {
  const filePath = await writeStill();
  // A size without any blocks on the disk is how a file looks that is only in the cloud. Its
  // content is really here, so the second load can succeed.
  const status = Object.assign(await stat(filePath), { blocks: 0 });
  vi.mocked(stat).mockResolvedValueOnce(status);
  expect((await loadFile(filePath, false)).record).toMatchObject({ resolution: 'Unknown' });
  // Prepared again, because the first load has used up the altered status.
  vi.mocked(stat).mockResolvedValueOnce(status);
  expect((await loadFile(filePath)).record).toMatchObject({ resolution: '8x6' });
});
