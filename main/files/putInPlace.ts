import { link, open, rename, rm } from 'node:fs/promises';
import { delay } from 'es-toolkit';
import { hasErrorCode } from '../../common/base/errors.ts';
import { exists } from './fileStatus.ts';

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

/** Renames over whatever lies at the target. Windows refuses that while a viewer or a virus scanner reads either. */
export async function replaceFile(from: string, to: string): Promise<void> {
  for (const delayMs of process.platform === 'win32' ? RETRY_DELAYS_MS : []) {
    try {
      return await rename(from, to);
    } catch (error) {
      if (!hasErrorCode(error, 'EPERM', 'EACCES', 'EBUSY')) throw error;
      await delay(delayMs);
    }
  }
  await rename(from, to);
}

/** Fails with the code "EEXIST" when something lies at the target. */
export async function renameWithoutOverwrite(from: string, to: string): Promise<void> {
  if (await tryHardLink(from, to)) return rm(from);
  // Memory cards know no links.
  if (await exists(to)) throw Object.assign(new Error(`There is another file at ${to}`), { code: 'EEXIST' });
  await rename(from, to);
}

/** False where the system can't link the two paths. Fails when something lies there already. */
export async function tryHardLink(from: string, to: string): Promise<boolean> {
  try {
    await link(from, to);
    return true;
  } catch (error) {
    if (hasErrorCode(error, 'EEXIST')) throw error;
    return false;
  }
}
