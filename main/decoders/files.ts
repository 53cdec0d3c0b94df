import { open, stat } from 'node:fs/promises';
import { range } from 'es-toolkit';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import type { SeenVersion } from '../../common/library/sameSourceVersion.ts';
import { askDisk } from '../volumes/index.ts';

const STATUS_LIMIT_MS = 5_000;

/** Zeros when the file does not tell it in time. */
export async function versionOf(filePath: string): Promise<SeenVersion> {
  const asked = askDisk(filePath, () => stat(filePath)).catch(() => undefined);
  return (await withTimeLimit(STATUS_LIMIT_MS, asked)) ?? { size: 0, mtimeMs: 0 };
}

export const modificationTimeOf = async (filePath: string) => (await versionOf(filePath)).mtimeMs;

const MAX_OUTPUT_BYTES = 2 ** 31 - 1;

/** The file that a helper program was to write. Null when there is none, or it is empty or absurdly large. */
export async function readHelperOutput(filePath: string): Promise<Buffer | null> {
  const { size } = await versionOf(filePath);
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
