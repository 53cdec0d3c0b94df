import { on } from 'node:events';
import path from 'node:path';
import { Worker } from 'node:worker_threads';
import { isDiskSilent, pathExists, WAKE_LIMIT_MS } from '../volumes/index.ts';
import type { Message } from './walker.ts';
import type { WalkResult, WalkTask } from './walkFolder.ts';

/**
 * A share that does not respond for this long counts as unreadable, so that other folders are still scanned.
 */
const IDLE_TIMEOUT_MS = 3 * 60_000;

// In the built application, the walker lies beside the main process's script; in the sources, beside this file.
const script = path.join(import.meta.dirname, `walker${path.extname(import.meta.filename)}`);

/**
 * How often the disk is asked whether it still answers, since the walker reads in its own thread, without `askDisk`.
 */
const CHECK_DISK_MS = 2_000;

/** Kept for the next walk: its start takes as long as a walk through some thousand files. */
let idleWalker: Worker | undefined;

/** Rejects when the folder does not answer any more. */
export async function* walk(task: WalkTask): AsyncGenerator<WalkResult[]> {
  const current = idleWalker ?? new Worker(script);
  idleWalker = undefined;
  const idle = new AbortController();
  const limit = setTimeout(() => idle.abort(), IDLE_TIMEOUT_MS);
  const checkDisk = setInterval(async () => {
    await pathExists(task.root, WAKE_LIMIT_MS);
    if (isDiskSilent(task.root)) idle.abort();
  }, CHECK_DISK_MS);
  const messages = on(current, 'message', { signal: idle.signal });
  const resetTimeout = () => limit.refresh();
  current.on('message', resetTimeout).ref();
  current.postMessage(task);
  let isDone = false;
  try {
    for await (const message of messages) {
      const results: Message = message[0];
      isDone = results === null;
      if (results) yield results;
      else return;
    }
  } finally {
    clearTimeout(limit);
    clearInterval(checkDisk);
    current.off('message', resetTimeout).unref();
    if (isDone && !idleWalker) idleWalker = current;
    else void current.terminate();
  }
}
