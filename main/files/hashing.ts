import { createHash } from 'node:crypto';
import { open } from 'node:fs/promises';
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

/** Buffers for the next files: memory that is new to the process takes longer to fill than a card takes to read. */
const spareBuffers: Buffer[] = [];

/** Each chunk is overwritten by the next. */
export async function* readInChunks(filePath: string, signal?: AbortSignal): AsyncGenerator<Buffer> {
  const buffer = spareBuffers.pop() ?? Buffer.allocUnsafeSlow(CHUNK_BYTES);
  try {
    await using file = await open(filePath);
    for (;;) {
      signal?.throwIfAborted();
      const { bytesRead } = await file.read(buffer);
      if (bytesRead === 0) return;
      yield buffer.subarray(0, bytesRead);
    }
  } finally {
    spareBuffers.push(buffer);
  }
}

/**
 * Only silence is limited, not the whole time: a large file on a slow share may take as long as it needs. `consume` gets
 * the very bytes that are hashed.
 */
export async function sha256Readable(
  chunks: AsyncIterable<Buffer>,
  inactivityTimeoutMs = DEFAULT_HASH_INACTIVITY_TIMEOUT_MS,
  consume?: (chunk: Buffer) => Promise<void>,
): Promise<string> {
  const stalled = Promise.withResolvers<never>();
  let isGivenUp = false;
  const timer = setTimeout(() => {
    isGivenUp = true;
    stalled.reject(new HashReadTimeoutError(inactivityTimeoutMs));
  }, inactivityTimeoutMs);
  const digest = async () => {
    const hash = createHash('sha256');
    for await (const chunk of chunks) {
      if (isGivenUp) break;
      timer.refresh();
      const consumed = consume?.(chunk);
      hash.update(chunk);
      await consumed;
    }
    return hash.digest('hex');
  };
  try {
    // A read that hangs can't be ended.
    return await Promise.race([digest(), stalled.promise]);
  } catch (error) {
    if (!hasErrorCode(error, 'ERR_STREAM_PREMATURE_CLOSE')) throw error;
    throw new Error('File stream closed before hashing completed', { cause: error });
  } finally {
    clearTimeout(timer);
  }
}

export async function computeFileSha256(filePath: string, signal?: AbortSignal): Promise<string> {
  try {
    return await sha256Readable(readInChunks(filePath, signal));
  } catch (cause) {
    throw new Error(`Failed to hash ${filePath}: ${messageOf(cause)}`, { cause });
  }
}
