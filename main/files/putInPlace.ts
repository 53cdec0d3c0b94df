import { link, lstat, open, rename, rm, unlink } from 'node:fs/promises';
import path from 'node:path';
import { delay, Mutex, memoize } from 'es-toolkit';
import { hasErrorCode } from '../../common/base/errors.ts';
import { foldName } from '../../common/base/paths.ts';
import { withLock } from '../../common/base/withLock.ts';
import { type SeenVersion, sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { pathExists, readDirectoryDeviceId } from '../volumes/index.ts';
import { flushFolder } from './ensureFolder.ts';

const RETRY_DELAYS_MS = [20, 50, 100, 200, 400];

/** Writes a file through to the disk, so that it survives a power cut. */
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

/**
 * Windows neither renames nor deletes what a viewer or a virus scanner holds open. Scanners look at every new file,
 * for a moment, so the step is tried again for most of a second.
 */
export async function onceReleased(step: () => Promise<void>, codes = ['EBUSY']): Promise<void> {
  for (const delayMs of RETRY_DELAYS_MS) {
    try {
      return await step();
    } catch (error) {
      if (!hasErrorCode(error, ...codes)) throw error;
      await delay(delayMs);
    }
  }
  await step();
}

/** Writes a file's name through to the disk, which flushing the file alone doesn't do. */
export function flushName(filePath: string): Promise<void> {
  // Windows can't flush a folder. There, a file's name is written with the file.
  return process.platform === 'win32'
    ? onceReleased(() => flush(filePath))
    : flushFolder(path.dirname(filePath));
}

/**
 * Gives a finished temporary file its name. Once that is done, neither a power cut nor a pulled disk takes the file
 * away, so what it was made from may be deleted. When something lies at the target, it fails with the code "EEXIST",
 * unless it `mayReplace` that.
 */
export async function putInPlace(from: string, to: string, mayReplace = false): Promise<void> {
  await flush(from);
  await (mayReplace ? replaceFile : renameWithoutOverwrite)(from, to);
  await flushName(to);
}

/** Renames over whatever lies at the target. */
export function replaceFile(from: string, to: string): Promise<void> {
  // To Windows, a target that is held open looks like one that may not be touched.
  const codes = process.platform === 'win32' ? ['EBUSY', 'EPERM', 'EACCES'] : [];
  return onceReleased(() => rename(from, to), codes);
}

/** Gives a finished temporary file its name. Fails with the code "EEXIST" when something lies at the target. */
export async function renameWithoutOverwrite(from: string, to: string): Promise<void> {
  // A link takes the name and fills it in one step. Memory cards and exFAT disks know no links.
  if (await tryHardLink(from, to)) await discard(from);
  else await moveWithoutOverwrite(from, to);
}

const mutexOfFolder = memoize((_folder: string) => new Mutex());

/** Lets one call at a time give a name in the target's folder. */
const inTurn = (to: string, step: () => Promise<void>) =>
  withLock(mutexOfFolder(foldName(path.resolve(to, '..'))), step);

/**
 * Like `renameWithoutOverwrite`, but by a plain rename, so the file never has two names. Node has no rename that
 * refuses a taken name, so this looks first, and lets no other call into the folder in between. Holding the name with
 * an empty file would keep other programs out of that instant too, but a crash would leave that file behind as a broken
 * photo.
 */
export function moveWithoutOverwrite(from: string, to: string): Promise<void> {
  const move = async () => {
    // Every name seems to be free while the disk is away.
    await lstat(from);
    await assertFree(to);
    await rename(from, to);
  };
  return inTurn(to, () => onceReleased(move));
}

/** A disk that fails to answer has not said that the name is free. */
async function assertFree(filePath: string): Promise<void> {
  try {
    await lstat(filePath);
  } catch (error) {
    if (hasErrorCode(error, 'ENOENT')) return;
    throw error;
  }
  throw Object.assign(new Error(`There is another file at ${filePath}`), { code: 'EEXIST' });
}

/** Removes a temporary file. A failure is only logged: it does no harm, and must not hide how the work itself ended. */
export const discard = (filePath: string): Promise<void> =>
  onceReleased(() => rm(filePath, { force: true })).catch((error) =>
    console.warn(`[files] could not remove ${filePath}:`, error),
  );

/** Deletes a file, unless another program that has held it open has saved it anew meanwhile. */
export async function deleteVersion(filePath: string, { size, mtimeMs }: SeenVersion): Promise<void> {
  const device = readDirectoryDeviceId(path.dirname(filePath));
  let wasThere = false;
  try {
    await onceReleased(async () => {
      const found = await lstat(filePath);
      if (!found.isFile() || !sameSourceVersion(found, size, mtimeMs))
        throw new Error('It has changed meanwhile');
      wasThere = true;
      await unlink(filePath);
    });
  } catch (error) {
    // Some network shares delete a file, and report an error. But on a share that is away, all files seem to be
    // deleted.
    const isGone = wasThere && (await pathExists(filePath)) === false;
    if (!isGone || device === null || readDirectoryDeviceId(path.dirname(filePath)) !== device) throw error;
  }
}

/** False where the system can't link the two paths. Fails when something lies there already. */
export async function tryHardLink(from: string, to: string): Promise<boolean> {
  try {
    await inTurn(to, () => link(from, to));
    return true;
  } catch (error) {
    if (hasErrorCode(error, 'EEXIST')) throw error;
    return false;
  }
}
