import type { Stats } from 'node:fs';
import { open, stat } from 'node:fs/promises';
import { range } from 'es-toolkit';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import { askDisk } from '../volumes/index.ts';

/** Null after the time-out, and on any error. */
async function statWithTimeout(filePath: string, timeoutMs = 5000): Promise<Stats | null> {
  return (
    (await withTimeLimit(
      timeoutMs,
      askDisk(filePath, () => stat(filePath)),
    ).catch(() => null)) ?? null
  );
}

/** 0 when the file does not tell it in time. */
export async function modificationTimeOf(filePath: string): Promise<number> {
  return (await statWithTimeout(filePath))?.mtimeMs ?? 0;
}

const MAX_OUTPUT_BYTES = 2 ** 31 - 1;

/** The file that a helper program was to write. Null when there is none, or it is empty or absurdly large. */
export async function readHelperOutput(filePath: string): Promise<Buffer | null> {
  const size = (await statWithTimeout(filePath))?.size ?? 0;
  return size > 0 && size <= MAX_OUTPUT_BYTES ? readInPieces(filePath, size) : null;
}

const PIECE_BYTES = 16 * 2 ** 20;
const PIECES_AT_ONCE = 4;

/**
 * Several threads read a piece each. The system can take longer to provide new memory than to read the bytes, and
 * several threads get it sooner than one.
 */
async function readInPieces(filePath: string, size: number): Promise<Buffer> {
  await using file = await open(filePath);
  const content = Buffer.allocUnsafeSlow(size);
  await forEachConcurrent(PIECES_AT_ONCE, range(0, size, PIECE_BYTES), async (start) => {
    const piece = content.subarray(start, start + PIECE_BYTES);
    const { bytesRead } = await file.read(piece, 0, piece.length, start);
    if (bytesRead < piece.length) throw new Error(`${filePath} became shorter while it was read`);
  });
  return content;
}
