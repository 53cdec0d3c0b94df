// Thumbnails for phones. Thumbnails that are made ahead go through a queue of their own, so that they can't crowd out
// the desktop's.

import { messageOf } from '../../../common/base/errors.ts';
import { LruCache } from '../../../common/base/lruCache.ts';
import { nameOf } from '../../../common/base/paths.ts';
import { withTimeLimit } from '../../../common/base/withTimeLimit.ts';
import { findRecordedThumbnail, getThumbnailDataBuffer } from '../../pictures/index.ts';
import { pathExists } from '../../volumes/index.ts';

export const REMOTE_THUMB_PREWARM_LIMIT = 48;
const REMOTE_THUMB_CONCURRENCY = 4;
const REMOTE_THUMB_GENERATE_TIMEOUT_MS = 7000;
const REMOTE_THUMB_HTTP_WAIT_MS = 800;
/** As many as two browsers ask for at once. */
const MAX_MADE_FOR_REQUESTS = 12;
const MAX_QUEUED = 1000;

/** A file that can't be read is left alone for so long. One that is not to be found may be back with its disk soon. */
const RETRY_MS = { unreadable: 5 * 60_000, missing: 3000 };

const retryAt = new LruCache<number>(() => 10_000);
const hasJustFailed = (filePath: string) => Date.now() < (retryAt.get(filePath) ?? 0);

let queue: string[] = [];
const running = new Set<string>();
const stats = {
  queued: 0,
  requests: 0,
  cacheHits: 0,
  generated: 0,
  pending: 0,
  failed: 0,
  timeouts: 0,
  last: '',
};
let eventCount = 0;
let madeForRequests = 0;

function record(counter: Exclude<keyof typeof stats, 'last'>, event: string): void {
  stats[counter]++;
  stats.last = `${++eventCount}: ${event}`;
}

export const remoteThumbStatus = () => ({
  ...stats,
  running: running.size,
  queuedDepth: queue.length,
  tracked: running.size + queue.length,
});

/** Null when it takes longer than a phone should wait. It is then the next to be made. */
export async function readThumbnailBuffer(filePath: string): Promise<Buffer | null> {
  stats.requests++;
  const jpeg = await withTimeLimit(REMOTE_THUMB_HTTP_WAIT_MS, readOrMake(filePath));
  if (jpeg) {
    record('cacheHits', `cache ${nameOf(filePath)}`);
    return jpeg;
  }
  record('pending', `http pending ${nameOf(filePath)}`);
  queueRemoteThumbnails([filePath], { isUrgent: true });
  return null;
}

/** A thumbnail is still being made after its request has ended. Without a limit, each request could start one more. */
async function readOrMake(filePath: string): Promise<Buffer | null> {
  if (await findRecordedThumbnail(filePath)) return getThumbnailDataBuffer(filePath);
  if (madeForRequests >= MAX_MADE_FOR_REQUESTS || hasJustFailed(filePath)) return null;
  madeForRequests++;
  return make(filePath).finally(() => madeForRequests--);
}

async function make(filePath: string): Promise<Buffer | null> {
  // Asked before, since the disk may come back while the thumbnail fails.
  const wasThere = pathExists(filePath);
  const jpeg = await getThumbnailDataBuffer(filePath);
  if (!jpeg) retryAt.set(filePath, Date.now() + RETRY_MS[(await wasThere) ? 'unreadable' : 'missing']);
  return jpeg;
}

export function queueRemoteThumbnails(filePaths: readonly string[], { isUrgent = false } = {}): void {
  const wanted = filePaths.filter((filePath) => !running.has(filePath) && !hasJustFailed(filePath));
  const before = queue.length;
  queue = [...new Set(isUrgent ? [...wanted, ...queue] : [...queue, ...wanted])].slice(0, MAX_QUEUED);
  stats.queued += queue.length - before;
  pumpRemoteThumbQueue();
}

/** Thumbnails that are already being made are finished. */
export function clearQueuedRemoteThumbnails(): void {
  queue = [];
}

function pumpRemoteThumbQueue(): void {
  for (const filePath of queue.splice(0, REMOTE_THUMB_CONCURRENCY - running.size))
    void makeQueuedThumbnail(filePath);
}

async function makeQueuedThumbnail(filePath: string): Promise<void> {
  running.add(filePath);
  const name = nameOf(filePath);
  try {
    const jpeg = await withTimeLimit(REMOTE_THUMB_GENERATE_TIMEOUT_MS, make(filePath));
    if (jpeg) record('generated', `generated ${name}`);
    else record('timeouts', `pending ${name}`);
  } catch (error) {
    record('failed', `failed ${name}: ${messageOf(error)}`);
  }
  running.delete(filePath);
  pumpRemoteThumbQueue();
}
