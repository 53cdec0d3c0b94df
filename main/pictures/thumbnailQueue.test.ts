import { setImmediate as turn } from 'node:timers/promises';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addPage, removePage } from '../../bridge/main/index.ts';
import type { ShownThumbnail } from './shownThumbnail.ts';
import { ThumbnailQueue } from './thumbnailQueue.ts';

const pushed: [channel: string, payload: unknown][] = [];
const started: string[] = [];
/**
 * The queue keeps its lines by these very objects, so a test changes `state` and never replaces a
 * disk.
 */
const disks = { card: { state: 'answering' }, nas: { state: 'answering' } };
const workersFor = vi.fn();
const unfinished = new Map<string, (thumbnail: ShownThumbnail | null) => void>();

beforeEach(() => {
  for (const each of [pushed, started]) each.length = 0;
  unfinished.clear();
  disks.nas.state = 'answering';
  const send = (channel: string, payload: unknown) => void pushed.push([channel, payload]);
  addPage({ id: 1, kind: 'main', isDestroyed: () => false, send });
});
afterEach(() => removePage(1));

/** Works on one file at a time, by default. The card is read at once, and the share only slowly. */
function queueWith({ cores = 1, workers = 1 } = {}): ThumbnailQueue {
  return new ThumbnailQueue({
    make: (filePath, _isInView, onRead) => {
      started.push(filePath);
      // A file of the share never reports that it has been read, so it holds one of its disk's
      // four reading places until it is finished.
      if (!filePath.startsWith('nas')) onRead();
      return new Promise((resolve) => unfinished.set(filePath, resolve));
    },
    isHeavy: (filePath) => filePath.startsWith('clip'),
    workersFor: workersFor.mockReset().mockReturnValue(workers),
    cores,
    diskOf: (place) => (place.startsWith('nas') ? disks.nas : disks.card),
    afterHundred: () => pushed.push(['checkpoint', null]),
  });
}

async function finish(filePath: string, isMade = true): Promise<void> {
  unfinished.get(filePath)?.(isMade ? { path: `${filePath}.jpg`, preRotated: true } : null);
  // Must come before the wait, in which the queue may start the same file again and enter a new
  // resolver under its name.
  unfinished.delete(filePath);
  await turn();
}

async function finishAll(): Promise<void> {
  // Each round finishes the files that were under way when it began; those started meanwhile come
  // in the next.
  while (unfinished.size > 0) for (const filePath of [...unfinished.keys()]) await finish(filePath);
}

it('makes the files in view first, and each once', async () => {
  const queue = queueWith();
  queue.add(['a', 'b', 'c', 'd', 'b'], false);
  queue.prioritize(['d', 'new', 'a']);
  await finish('a');
  // By now `d` is under way, so `c` only gets ahead of `new`, which was urgent before it.
  queue.prioritize(['c']);
  queue.add(['a', 'c', 'e'], false);
  await finishAll();
  expect(started).toEqual(['a', 'd', 'c', 'new', 'b', 'e']);
});

it.each<[how: string, ask: (queue: ThumbnailQueue, sent: never) => void]>([
  ['added', (queue, sent) => queue.add([sent], false)],
  ['prioritized', (queue, sent) => queue.prioritize([sent])],
  ['requested', (queue, sent) => queue.request(sent)],
])('goes on when a page has %s what is no path', (_how, ask) => {
  const queue = queueWith();
  for (const sent of [null, 7, ['a']]) expect(() => ask(queue, sent as never)).not.toThrow();
  queue.add(['b'], false);
  expect(started).toEqual(['b']);
});

it('makes a file again only when asked to retry', async () => {
  const queue = queueWith();
  queue.add(['a'], false);
  // A failure counts as done too, so neither `add` without retry nor `prioritize` starts the file
  // again.
  await finish('a', false);
  queue.add(['a'], false);
  queue.prioritize(['a']);
  expect(started).toEqual(['a']);
  queue.add(['a'], true);
  await finishAll();
  expect(started).toEqual(['a', 'a']);
});

it('makes a file again that has changed while it was worked on', async () => {
  const queue = queueWith();
  queue.add(['a'], false);
  queue.renew(['a']);
  await finish('a', false);
  await finishAll();
  expect(started).toEqual(['a', 'a']);
});

it('reports every file, the progress at each tenth, and the end', async () => {
  const queue = queueWith({ cores: 3 });
  queue.add(
    Array.from({ length: 100 }, (_, index) => `${index}`),
    false,
  );
  await finish('0', false);
  await finishAll();
  expect(pushed.filter(([channel]) => channel === 'thumbnail-generated')).toHaveLength(100);
  expect(pushed[0]?.[1]).toEqual({ filePath: '0', success: false, thumbPath: null, preRotated: false });
  const progress = pushed.filter(([channel]) => channel === 'thumbnail-batch-progress');
  expect(progress.map(([, share]) => share)).toEqual([0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 0.9, 1]);
  expect(pushed.slice(-2).map(([channel]) => channel)).toEqual(['checkpoint', 'thumbnail-batch-complete']);
});

it('starts nothing while it is paused', async () => {
  const queue = queueWith();
  let isWindowOpen = true;
  const resume = queue.pause();
  queue.pause(() => isWindowOpen);
  queue.add(['a', 'b'], false);
  resume();
  expect(started).toEqual([]);
  // The queue isn't told of this. It asks the pause again at its next start, which `prioritize`
  // brings about.
  isWindowOpen = false;
  queue.prioritize(['b']);
  expect(started).toEqual(['b']);
});

it.each([
  ['as many simple files as there are cores', ['a', 'b', 'c', 'd', 'e'], 4],
  ['as many demanding files as there are workers', ['clip1', 'clip2', 'clip3'], 2],
  ['simple files on the cores that a demanding one leaves', ['clip1', 'a', 'b', 'c'], 3],
  ['no demanding file beside too many others', ['a', 'b', 'c', 'clip1'], 3],
])('works on %s', (_what, files, atOnce) => {
  // A clip counts for 4 / 2 = 2 cores. Two clips fill all four, while three simple files leave one
  // core, too little for a clip.
  queueWith({ cores: 4, workers: 2 }).add(files, false);
  expect(started).toHaveLength(atOnce);
});

it('looks at few of many changed files for one that there is room for', () => {
  const queue = queueWith({ cores: 4, workers: 2 });
  queue.add(['a'], false);
  queue.renew(Array.from({ length: 10_000 }, (_, index) => `clip${index}`));
  // These two take 1 + 2 of the 4 cores, so no other clip fits, and each search for one gives up
  // after about a hundred files.
  expect(started).toEqual(['a', 'clip0']);
  expect(workersFor.mock.calls.length).toBeLessThan(1_000);
});

it('lets simple files pass the demanding ones, but not those in view', async () => {
  // Here a clip takes 2 / 2 = 1 core, so `clip0` gets the first one that is freed, ahead of `c`
  // and `d`.
  const queue = queueWith({ cores: 2, workers: 2 });
  queue.add(['a', 'b', 'c', 'd'], false);
  queue.prioritize(['clip0']);
  await finishAll();
  expect(started.splice(0)).toEqual(['a', 'b', 'clip0', 'c', 'd']);

  // Now a clip takes 3 / 2 = 1.5 cores, and the three simple files fill the queue first. `clip1`
  // has to wait until two of them are finished.
  queueWith({ cores: 3, workers: 2 }).add(['e', 'clip1', 'clip2', 'clip3', 'f', 'g'], false);
  await finishAll();
  expect(started).toEqual(['e', 'f', 'g', 'clip1', 'clip2', 'clip3']);
});

it('leaves files alone whose disk does not answer, and makes the others meanwhile', async () => {
  const queue = queueWith({ cores: 2 });
  queue.add(['nas/1', 'nas/2', 'nas/3', 'a', 'clip', 'b'], false);
  queue.prioritize(['nas/4', 'c']);
  disks.nas.state = 'slow';
  // `nas/1` stops counting for a core while its disk is silent, which makes room for `c` at once.
  queue.diskStateChanged();
  for (const filePath of ['c', 'a', 'b', 'clip']) await finish(filePath);
  expect(started.splice(0)).toEqual(['nas/1', 'a', 'c', 'b', 'clip']);

  await finish('nas/1', false);
  // The run counts as complete although files of the share still wait, since none of them can be
  // started.
  expect(pushed.at(-1)?.[0]).toBe('thumbnail-batch-complete');
  disks.nas.state = 'answering';
  queue.diskStateChanged();
  expect(started).toEqual(['nas/4', 'nas/2']);
});

it('leaves cores to other disks when one takes long', async () => {
  const queue = queueWith({ cores: 4 });
  queue.add(['nas/1', 'nas/2', 'nas/3', 'nas/4', 'nas/5'], false);
  queue.add(['a', 'b', 'c'], false);
  for (const filePath of ['nas/1', 'a', 'b']) await finish(filePath);
  // The share still has three files under way and the card none, so the freed core goes to the
  // card, and `nas/5` keeps waiting.
  expect(started.slice(4)).toEqual(['a', 'b', 'c']);
});

it('reads few files of a slow disk at a time, however many cores there are, and next those in view', async () => {
  const queue = queueWith({ cores: 24 });
  queue.add(['nas/1', 'nas/2', 'nas/3', 'nas/4', 'nas/5', 'nas/6', 'a', 'b'], false);
  // Sorted because the disks take turns, and only the set of files matters here.
  expect(started.splice(0).sort()).toEqual(['a', 'b', 'nas/1', 'nas/2', 'nas/3', 'nas/4']);
  queue.prioritize(['nas/6']);
  await finish('nas/2');
  expect(started).toEqual(['nas/6']);
});
