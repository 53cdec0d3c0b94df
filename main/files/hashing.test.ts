/*
 * Checks that `sha256Readable` limits the silence between chunks, not the total time, and rejects
 * streams that never finish.
 */
import { createHash } from 'node:crypto';
import { PassThrough } from 'node:stream';
import { afterEach, expect, it, vi } from 'vitest';
import { sha256Readable } from './hashing.ts';

afterEach(() => void vi.useRealTimers());

it('waits for a slow stream as long as something comes', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const stream = new PassThrough();
  const hash = sha256Readable(stream);
  for (const piece of 'slow') {
    stream.write(piece);
    // Four waits make 80 seconds, beyond the default limit of 30, but each piece restarts the
    // timer.
    await vi.advanceTimersByTimeAsync(20_000);
  }
  stream.end();
  expect(await hash).toBe(createHash('sha256').update('slow').digest('hex'));
});

it('takes no silent or cut stream for a whole one', async () => {
  // The limit is 1 millisecond; the message rounds it up to whole seconds.
  await expect(sha256Readable(new PassThrough(), 1)).rejects.toThrow('made no progress for 1 seconds');
  const cut = new PassThrough();
  const hash = sha256Readable(cut);
  cut.destroy();
  await expect(hash).rejects.toThrow('File stream closed before hashing completed');
});
