import type { Stats } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { withTimeLimit } from '../../common/base/withTimeLimit.ts';

/** Null after the time-out, and on any error. */
async function statWithTimeout(filePath: string, timeoutMs = 5000): Promise<Stats | null> {
  return (await withTimeLimit(timeoutMs, stat(filePath)).catch(() => null)) ?? null;
}

/** 0 when the file does not tell it in time. */
export async function modificationTimeOf(filePath: string): Promise<number> {
  return (await statWithTimeout(filePath))?.mtimeMs ?? 0;
}

const MAX_OUTPUT_BYTES = 2 ** 31 - 1;

/** The file that a helper program was to write. Null when there is none, or it is empty or absurdly large. */
export async function readHelperOutput(filePath: string): Promise<Buffer | null> {
  const size = (await statWithTimeout(filePath))?.size ?? 0;
  return size > 0 && size <= MAX_OUTPUT_BYTES ? readFile(filePath) : null;
}
