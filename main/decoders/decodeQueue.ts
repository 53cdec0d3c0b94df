// All 16-bit decodes wait here: each takes up to 2 GB and several cores, so few may run at a time.
import { minBy } from 'es-toolkit';
import { failureOf, type Outcome } from '../../common/base/outcome.ts';
import { DECODE_SUPERSEDED } from '../../common/decoding/rawDecoding.ts';
import { parsePixelSize } from '../../common/metadata/pixelSize.ts';
import type { DisplayMemoryBudget } from '../../common/settings/memoryBudget.ts';
import {
  getFileIndexEntry,
  type Raw16SessionImage,
  type Raw16SessionKey,
  raw16SessionCache,
  readDisplayMemoryBudgetSetting,
} from '../store/index.ts';

export type Decoded = Outcome<{ ok: true; image: Raw16SessionImage }>;

export interface DecodeJob {
  /** Jobs with equal keys share one run. With a modification time of 0, the result is not kept. */
  key: Raw16SessionKey;
  /** Ends soon after the signal is aborted, and may then be run again. */
  run(signal: AbortSignal, isUrgent: boolean): Promise<Decoded>;
}

/** The most urgent first. A prefetch runs only while nothing is waited for. */
const PRIORITIES = ['editor', 'waited-for', 'thumbnail', 'prefetch'] as const;
export type DecodePriority = (typeof PRIORITIES)[number];

const DECODES_AT_ONCE: Record<DisplayMemoryBudget, number> = { low: 1, standard: 2, '32gb': 2, '64gb': 3 };

interface Caller {
  priority: DecodePriority;
  answer(decoded: Decoded): void;
}

interface Entry {
  id: string;
  job: DecodeJob;
  callers: Set<Caller>;
  /** Null while it waits. */
  running: AbortController | null;
}

/** A larger picture takes the memory of two, and counts as two. So does one whose size isn't known yet. */
const LARGE_PICTURE_PIXELS = 60_000_000;

const SUPERSEDED = { ok: false, error: DECODE_SUPERSEDED } as const;

const entries = new Map<string, Entry>();
/** A large picture counts as two. Includes the runs that were stopped and still hold their memory. */
let runCount = 0;

/**
 * Answers from the cache where possible. The signal withdraws this caller, and a run that no caller waits for is
 * stopped. Never rejects.
 */
export function queueDecode(
  job: DecodeJob,
  priority: DecodePriority,
  signal?: AbortSignal,
): Promise<Decoded> {
  if (signal?.aborted) return Promise.resolve(SUPERSEDED);
  const image = raw16SessionCache.read(job.key);
  if (image) return Promise.resolve({ ok: true, image });

  const id = JSON.stringify(job.key);
  const entry = entries.get(id) ?? { id, job, callers: new Set(), running: null };
  entries.set(id, entry);

  const { promise, resolve } = Promise.withResolvers<Decoded>();
  const caller = { priority, answer: resolve };
  const leave = () => {
    resolve(SUPERSEDED);
    if (!entry.callers.delete(caller)) return;
    if (entry.callers.size === 0) {
      stop(entry);
      entries.delete(id);
    }
    schedule();
  };
  entry.callers.add(caller);
  signal?.addEventListener('abort', leave);
  schedule();
  return promise.finally(() => signal?.removeEventListener('abort', leave));
}

const rankOf = ({ callers }: Entry) =>
  Math.min(...[...callers].map(({ priority }) => PRIORITIES.indexOf(priority)));
const priorityOf = (entry: Entry) => PRIORITIES[rankOf(entry)];

function schedule(): void {
  const all = [...entries.values()];
  const waitedFor = all.filter((entry) => priorityOf(entry) !== 'prefetch');
  if (waitedFor.length === 0) {
    if (runCount === 0 && all[0]) void run(all[0]);
    return;
  }
  for (const entry of all) if (!waitedFor.includes(entry)) stop(entry);
  const most = DECODES_AT_ONCE[readDisplayMemoryBudgetSetting()];
  for (;;) {
    const next = minBy(
      waitedFor.filter(({ running }) => !running),
      rankOf,
    );
    if (!next || (runCount > 0 && runCount + weightOf(next) > most)) return;
    void run(next);
  }
}

function weightOf({ job }: Entry): number {
  const size = parsePixelSize(getFileIndexEntry(job.key.filePath)?.resolution);
  return size && size.w * size.h <= LARGE_PICTURE_PIXELS ? 1 : 2;
}

function stop(entry: Entry): void {
  entry.running?.abort();
  entry.running = null;
}

async function run(entry: Entry): Promise<void> {
  entry.running = new AbortController();
  const { signal } = entry.running;
  const weight = weightOf(entry);
  runCount += weight;
  const decoded = await entry.job.run(signal, priorityOf(entry) === 'editor').catch(failureOf);
  runCount -= weight;
  if (!signal.aborted) finish(entry, decoded);
  schedule();
}

function finish({ id, job, callers }: Entry, decoded: Decoded): void {
  entries.delete(id);
  if (decoded.ok && job.key.mtimeMs > 0) raw16SessionCache.write(job.key, decoded.image);
  for (const { answer } of callers) answer(decoded);
  callers.clear();
}
