import { copyFile, link, lstat, open, rename, rm, utimes } from 'node:fs/promises';
import path from 'node:path';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { isTransferSourceMaterialized } from '../scan/index.ts';

/**
 * Has a file lie in a second place as well, whole and with its time, before it is deleted from the first. Never
 * replaces what is there. On the same disk that takes no time and no room.
 */
export async function duplicate(from: string, to: string): Promise<void> {
  const source = await lstat(from);
  if (!source.isFile()) throw new Error('It is not a file');
  // What a cloud service has still to fetch is fetched by copying only.
  if (isTransferSourceMaterialized(from, source) && (await isLinked(from, to))) return;

  const partial = partialOf(to);
  await copyFile(from, partial);
  // Some network shares take no times. A photo with a new one is better than none.
  await utimes(partial, source.atimeMs / 1000, source.mtimeMs / 1000).catch(() => {});
  await flush(partial);
  const copy = await lstat(partial);
  const isWhole = copy.size === source.size;
  if (!isWhole || !sameSourceVersion(await lstat(from), source.size, source.mtimeMs))
    throw new Error('It has changed while it was copied');
  await putInPlace(partial, to);
}

/** Where a file is copied to at first, so that what has its name is whole. Scans and users don't see it. */
export function partialOf(filePath: string): string {
  return path.join(path.dirname(filePath), `.${path.basename(filePath)}.partial`);
}

/** Has a copy survive a power cut. */
export async function flush(filePath: string): Promise<void> {
  const file = await open(filePath, 'r+').catch(() => open(filePath));
  try {
    await file.sync();
  } catch (error) {
    // Windows flushes nothing that is write-protected, as photos can be that were protected in the camera.
    if (process.platform !== 'win32') throw error;
  } finally {
    await file.close();
  }
}

async function putInPlace(partial: string, to: string): Promise<void> {
  if (await isLinked(partial, to)) return rm(partial);
  // Memory cards know no links.
  if (await exists(to)) throw new Error(`There is another file at ${to}`);
  await rename(partial, to);
}

/** False where the system can't link the two places. Fails when something lies there already. */
async function isLinked(from: string, to: string): Promise<boolean> {
  try {
    await link(from, to);
    return true;
  } catch (error) {
    if (error instanceof Error && 'code' in error && error.code === 'EEXIST') throw error;
    return false;
  }
}

const exists = (filePath: string) =>
  lstat(filePath).then(
    () => true,
    () => false,
  );
