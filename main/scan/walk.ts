import { on } from 'node:events';
import path from 'node:path';
import { Worker } from 'node:worker_threads';
import type { Message } from './walker.ts';
import type { Finding, Walk } from './walkFolder.ts';

/** A share that says nothing for so long counts as unreadable, so that the scans of other folders go on. */
const SILENCE_LIMIT_MS = 3 * 60_000;

// Built, the walker lies beside the main process's script, and here beside this file.
const script = path.join(import.meta.dirname, `walker${path.extname(import.meta.filename)}`);

/** Kept for the next walk: its start takes as long as a walk through some thousand files. */
let walker: Worker | undefined;

/** Walks one folder at a time. Rejects when the folder does not answer any more. */
export async function* walk(task: Walk): AsyncGenerator<Finding[]> {
  walker ??= new Worker(script);
  const current = walker;
  const silence = new AbortController();
  const limit = setTimeout(() => silence.abort(), SILENCE_LIMIT_MS);
  const messages = on(current, 'message', { signal: silence.signal });
  const hear = () => limit.refresh();
  current.on('message', hear).ref();
  current.postMessage(task);
  let isDone = false;
  try {
    for await (const message of messages) {
      const findings: Message = message[0];
      isDone = findings === null;
      if (findings) yield findings;
      else return;
    }
  } finally {
    clearTimeout(limit);
    current.off('message', hear).unref();
    if (!isDone) {
      walker = undefined;
      void current.terminate();
    }
  }
}
