import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import type { Readable } from 'node:stream';
import { hasErrorCode, messageOf } from '../../common/base/errors.ts';

const DEFAULT_HASH_INACTIVITY_TIMEOUT_MS = 30_000;
/** Large enough for the disk's full speed, and hashed in less than a millisecond. */
const CHUNK_BYTES = 1024 * 1024;

class HashReadTimeoutError extends Error {
  override name = 'HashReadTimeoutError';

  constructor(timeoutMs: number) {
    super(`File read made no progress for ${Math.ceil(timeoutMs / 1000)} seconds`);
  }
}

export const readInChunks = (filePath: string, signal?: AbortSignal): Readable =>
  createReadStream(filePath, { highWaterMark: CHUNK_BYTES, signal });

/**
 * Only silence is limited, not the whole time: a large file on a slow share may take as long as it needs. `consume` gets
 * the very bytes that are hashed.
 */
export async function sha256Readable(
  stream: Readable,
  inactivityTimeoutMs = DEFAULT_HASH_INACTIVITY_TIMEOUT_MS,
  consume?: (chunk: Buffer) => Promise<void>,
): Promise<string> {
  const stalled = Promise.withResolvers<never>();
  const timer = setTimeout(
    () => stalled.reject(new HashReadTimeoutError(inactivityTimeoutMs)),
    inactivityTimeoutMs,
  );
  const digest = async () => {
    const hash = createHash('sha256');
    for await (const chunk of stream) {
      timer.refresh();
      const consumed = consume?.(chunk);
      hash.update(chunk);
      await consumed;
    }
    return hash.digest('hex');
  };
  try {
    // A file's stream doesn't end while a read hangs, even when it is destroyed.
    return await Promise.race([digest(), stalled.promise]);
  } catch (error) {
    if (!hasErrorCode(error, 'ERR_STREAM_PREMATURE_CLOSE')) throw error;
    throw new Error('File stream closed before hashing completed', { cause: error });
  } finally {
    clearTimeout(timer);
    stream.destroy();
  }
}

export async function computeFileSha256(filePath: string, signal?: AbortSignal): Promise<string> {
  try {
    return await sha256Readable(readInChunks(filePath, signal));
  } catch (cause) {
    throw new Error(`Failed to hash ${filePath}: ${messageOf(cause)}`, { cause });
  }
}
