/*
 * Plays a share that stops answering and checks how `askDisk` shares out threads, when it calls a
 * disk slow or silent, and how it recovers. Questions asked with `ask` hang until `wake` answers
 * them, while fake timers move the clock through the limits. Disks are kept in a map for the whole
 * run, so each test has to leave `/Volumes/nas` answering for the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { THREADS_IN_LINE } from '../threads.ts';
import {
  askDisk,
  diskOf,
  isDiskSilent,
  isDiskSlow,
  isFileStuck,
  onDiskState,
  untilDiskIsSlow,
  WAKE_LIMIT_MS,
} from './index.ts';
import { realSystem, setVolumeSystem, volumeSystem } from './system.ts';

/** Questions that wait for an answer of the share, which answers all of them when it wakes. */
const unanswered: (() => void)[] = [];
const neverAsked = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The check of the disk's own folder hangs as well, so the whole share seems asleep and not just
  // one file.
  setVolumeSystem({ ...realSystem, platform: 'darwin', volumesFolder: '/Volumes', access: ask });
});
// Answers come first, while the fake clock still runs; the three seconds then let the disk's watch
// come to its end.
afterEach(async () => {
  await wake();
  await vi.advanceTimersByTimeAsync(3_000);
  setVolumeSystem(realSystem);
  vi.useRealTimers();
});

const ask = () => new Promise<void>((resolve) => unanswered.push(resolve));

async function wake(): Promise<void> {
  // Each answer frees a thread for a waiting question, which then lands in `unanswered` too, so
  // one round is not enough.
  while (unanswered.length > 0) {
    for (const answer of unanswered.splice(0)) answer();
    await vi.advanceTimersByTimeAsync(0);
  }
}

it('gives a silent share a few threads, and gives it up until it answers again', async () => {
  const questions = Array.from({ length: 300 }, (_, index) => askDisk(`/Volumes/nas/${index}.jpg`, ask));
  // Attached before the clock moves, so that no rejection goes unhandled.
  const failures = Promise.allSettled(questions);
  expect(unanswered.length).toBe(THREADS_IN_LINE.fact);
  expect(await askDisk('/Volumes/card/1.jpg', async () => 'a photo')).toBe('a photo');

  // After one second without an answer the folder is asked, and after two the disk counts as slow.
  // The next step brings the total to 20 seconds, when it becomes silent.
  await vi.advanceTimersByTimeAsync(3_000);
  expect([isDiskSlow('/Volumes/nas'), isDiskSlow('/Volumes/card')]).toEqual([true, false]);
  await vi.advanceTimersByTimeAsync(WAKE_LIMIT_MS - 3_000);
  expect((await failures).every(({ status }) => status === 'rejected')).toBe(true);
  await expect(askDisk('/Volumes/nas/1.jpg', neverAsked)).rejects.toThrow('does not answer');
  expect(neverAsked).not.toHaveBeenCalled();

  const changed = vi.fn();
  const remove = onDiskState(changed);
  await wake();
  remove();
  expect(changed).toHaveBeenCalledOnce();
  expect(await askDisk('/Volumes/nas/1.jpg', async () => 'a photo')).toBe('a photo');
});

it('answers short questions while it reads', async () => {
  const read = () => askDisk('/Volumes/nas/1.jpg', ask, 'content');
  // Half of these take all the threads for content and the other half wait. The question about the
  // size gets through because facts have a line of their own.
  const reading = Promise.all(Array.from({ length: 2 * THREADS_IN_LINE.content }, read));
  expect(await askDisk('/Volumes/nas/1.jpg', async () => 'its size')).toBe('its size');
  await wake();
  await reading;
});

it('lets others pass files that never answer, on a disk that does', async () => {
  // The folder answers at once, so the disk stays awake and only the files hang.
  setVolumeSystem({ ...volumeSystem(), access: async () => {} });
  const inShare = (name: string) => `/Volumes/nas/${name}.jpg`;
  const hung = Array.from({ length: THREADS_IN_LINE.content }, () =>
    askDisk(inShare('hung'), ask, 'content'),
  );
  const answered = vi.fn();
  void askDisk(inShare('photo'), async () => answered(), 'content');
  // A file counts as stuck after 60 seconds. At 50 the photo still waits; at 70 each stuck
  // question has made room for another.
  await vi.advanceTimersByTimeAsync(50_000);
  expect([answered.mock.calls.length, isFileStuck(inShare('hung'))]).toEqual([0, false]);
  await vi.advanceTimersByTimeAsync(20_000);
  expect([answered.mock.calls.length, isFileStuck(inShare('hung'))]).toEqual([1, true]);
  await wake();
  await Promise.all(hung);
});

it('reads nothing for thumbnails while the user waits for something else', async () => {
  // Has to come before the question, which would otherwise be asked at once.
  const resume = diskOf('/Volumes/nas').pauseThumbnails();
  const read = vi.fn(async () => 'a picture');
  const thumbnail = askDisk('/Volumes/nas/1.jpg', read, 'thumbnail');
  expect(await askDisk('/Volumes/nas/2.jpg', async () => 'a photo', 'content')).toBe('a photo');
  expect(read).not.toHaveBeenCalled();
  resume();
  expect(await thumbnail).toBe('a picture');
});

it('lets questions ask their own disk further ones, however many there are', async () => {
  // Runs inside a question to the same disk and so skips the line. If it queued, the outer
  // questions could hold all the threads while waiting for it.
  const inner = () => askDisk('/Volumes/nas/1.jpg', async () => 'a photo');
  const questions = Array.from({ length: 3 * THREADS_IN_LINE.content }, () =>
    askDisk('/Volumes/nas/2.jpg', inner),
  );
  expect(new Set(await Promise.all(questions))).toEqual(new Set(['a photo']));
});

it('waits on for a single file on a disk that is awake', async () => {
  const access = vi.fn(async () => {});
  setVolumeSystem({ ...realSystem, platform: 'darwin', volumesFolder: '/Volumes', access });
  const large = askDisk('/Volumes/nas/large.tif', ask);
  // That is 60 seconds without the file, but the folder answers whenever the watch asks for it, so
  // the disk never turns silent.
  await vi.advanceTimersByTimeAsync(3 * WAKE_LIMIT_MS);
  expect(isDiskSilent('/Volumes/nas')).toBe(false);
  await wake();
  await expect(large).resolves.toBeUndefined();
});

it('lets others go on while a disk is slow', async () => {
  const scan = askDisk('/Volumes/nas/photos', ask);
  // `scan` is still unanswered when this resolves; only the disk turning slow can release it.
  const released = untilDiskIsSlow('/Volumes/nas/photos', scan);
  await vi.advanceTimersByTimeAsync(3_000);
  await expect(released).resolves.toBeUndefined();
});
