/*
 * Tests the order, sharing and stopping of decodes with runs that end only when the test says so.
 * `ask` queues a job that notes its start in `started` and leaves its resolver in `running`, where
 * `finish` picks it up. The queue starts a job within the call, so `started` can be checked right
 * after `ask`.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { beforeEach, expect, it } from 'vitest';
import { DECODE_SUPERSEDED } from '../../common/decoding/rawDecoding.ts';
import { openLibrary, raw16SessionCache, setCachedEntry, writeUiStateSettings } from '../store/index.ts';
import { seen } from '../store/testing/exampleRecords.ts';
import { withTemporaryUserData } from '../store/testing/temporaryLibrary.ts';
import { type Decoded, type DecodePriority, queueDecode } from './decodeQueue.ts';

/**
 * A path that runs again replaces its earlier resolver, so `finish` reaches the latest run.
 */
const running = new Map<string, (decoded: Decoded) => void>();
let started: string[];

withTemporaryUserData();
// The cache outlives a test, and the tests use the same paths and time: without clearing it, a
// later `ask` would be answered without a run.
beforeEach(() => {
  openLibrary();
  writeUiStateSettings({ displayMemoryBudget: 'low' });
  raw16SessionCache.clearAll();
  started = [];
});

function ask(filePath: string, priority: DecodePriority, signal?: AbortSignal) {
  const run = (stop: AbortSignal) =>
    new Promise<Decoded>((resolve) => {
      started.push(filePath);
      running.set(filePath, resolve);
      // A stopped run must still settle, as the queue counts it until then. Callers don't get to
      // see this error.
      stop.addEventListener('abort', () => resolve({ ok: false, error: 'stopped' }));
    });
  return queueDecode({ key: { filePath, mtimeMs: 1 }, run }, priority, signal);
}

async function finish(...filePaths: string[]) {
  for (const filePath of filePaths) {
    // Gives the queue time to start the next job. Otherwise there would be no resolver yet, and
    // `?.` would skip the path silently.
    await nextTurn();
    running.get(filePath)?.({
      ok: true,
      image: { base: new Uint8Array(22), width: 1, height: 1, isHLG: false },
    });
  }
  await nextTurn();
}

it("runs as many as the budget allows, the editor's first, and each picture once", async () => {
  const answers = [
    ask('a', 'waited-for'),
    ask('t', 'thumbnail'),
    ask('b', 'waited-for'),
    ask('c', 'editor'),
    ask('a', 'editor'),
  ];
  // A picture of unknown size counts as two, and the low budget allows one. It runs all the same,
  // because an idle queue takes whatever comes first.
  expect(started).toEqual(['a']);
  await finish('a', 'c', 'b', 't');
  // The sixth answer comes from the cache, as `started` shows below.
  expect(await Promise.all([...answers, ask('b', 'editor')])).toMatchObject(Array(6).fill({ ok: true }));
  expect(started).toEqual(['a', 'c', 'b', 't']);
});

it('ends a run when its last caller has left, and keeps nothing of it', async () => {
  const [alone, sharing] = [new AbortController(), new AbortController()];
  const answers = [
    ask('a', 'editor', alone.signal),
    ask('b', 'editor', sharing.signal),
    ask('b', 'waited-for'),
  ];
  alone.abort();
  // The stopped run holds its place until it has settled. Only then does "b" start, so the next
  // abort meets a run in progress that still has a caller.
  await nextTurn();
  sharing.abort();
  await finish('b');
  const superseded = { error: DECODE_SUPERSEDED };
  expect(await Promise.all(answers)).toMatchObject([superseded, superseded, { ok: true }]);
  expect([started, raw16SessionCache.getStats().entries]).toEqual([['a', 'b'], 1]);
});

it('lets a prefetch give way, begin again, and be joined', async () => {
  const prefetch = ask('next', 'prefetch');
  void ask('other', 'waited-for');
  // The prefetch was stopped but has kept its entry, so it starts again once "other" is done. The
  // editor then joins that second run.
  await finish('other');
  const joined = ask('next', 'editor');
  await finish('next');
  expect(await Promise.all([prefetch, joined])).toMatchObject([{ ok: true }, { ok: true }]);
  expect(started).toEqual(['next', 'other', 'next']);
});

it.each([
  ['of 96 megapixels', '{"resolution":"12000x8000"}'],
  ['of unknown size', null],
])('counts a picture %s as two', async (_name, metadata) => {
  writeUiStateSettings({ displayMemoryBudget: 'standard' });
  setCachedEntry(seen('large', { metadata }));
  for (const name of ['a', 'b', 'c']) setCachedEntry(seen(name, { metadata: '{"resolution":"6000x4000"}' }));
  const answers = ['a', 'large', 'b', 'c'].map((filePath) => ask(filePath, 'waited-for'));
  // The standard budget is two. With "a" running, "large" would make three. "b" would fit, but
  // doesn't overtake a picture of equal priority that came earlier.
  expect(started).toEqual(['a']);
  await finish('a');
  expect(started).toEqual(['a', 'large']);
  await finish('large');
  expect(started).toEqual(['a', 'large', 'b', 'c']);
  await finish('b', 'c');
  expect(await Promise.all(answers)).toMatchObject(Array(4).fill({ ok: true }));
});
