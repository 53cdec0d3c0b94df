// All that import and organize write. No file is ever replaced, and none bears its final name before it is whole.
import { type FileHandle, open, stat } from 'node:fs/promises';
import { Mutex } from 'es-toolkit';
import { withLock } from '../../common/base/withLock.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import type { TransferItem } from '../../common/organize/transfer.ts';
import {
  computeFileSha256,
  discard,
  flushName,
  moveWithoutOverwrite,
  putInPlace,
  readInChunks,
  sha256Readable,
  withPartialFile,
} from '../files/index.ts';

export class TransferSourceChangedError extends Error {
  override name = 'TransferSourceChangedError';

  constructor(sourcePath: string) {
    super(`Source changed while being copied; deferred until the next run: ${sourcePath}`);
  }
}

type PlannedSource = Pick<TransferItem, 'sourcePath' | 'size' | 'sourceMtimeMs'>;

/** Cards and hard disks are slow when several files are read at once. */
const sourceMutex = new Mutex();

/**
 * Copies a file with its time, reads the copy back, and only then puts it into place. Answers its SHA-256. Fails with
 * the code EEXIST when the name is taken.
 */
export async function copyFileAtomically(
  source: PlannedSource,
  destPath: string,
  signal: AbortSignal,
): Promise<string> {
  await assertUnchanged(source);
  return withPartialFile(destPath, async (partPath) => {
    try {
      const sha256 = await writePart(source, partPath, signal);
      if ((await computeFileSha256(partPath, signal)) !== sha256)
        throw new Error(`The copy differs from its source and was discarded: ${destPath}`);
      await putInPlace(partPath, destPath);
      return sha256;
    } catch (error) {
      await discard(partPath);
      throw error;
    }
  });
}

async function writePart(source: PlannedSource, partPath: string, signal: AbortSignal): Promise<string> {
  await using part = await open(partPath, 'wx');
  let size = 0;
  const append = (chunk: Buffer) => {
    size += chunk.length;
    return part.appendFile(chunk);
  };
  const sha256 = await withLock(sourceMutex, () =>
    sha256Readable(readInChunks(source.sourcePath, signal), undefined, append),
  );
  await assertUnchanged(source);
  if (size !== source.size) throw new TransferSourceChangedError(source.sourcePath);
  await keepTime(part, source.sourceMtimeMs);
  return sha256;
}

/** Some network shares take no times. A photo with a new one is better than none. */
const keepTime = (file: FileHandle, mtimeMs: number) =>
  file.utimes(new Date(), mtimeMs / 1000).catch(() => {});

/**
 * Moves a file within one volume. Fails with the code EEXIST when the name is taken. When `record` fails, as on a full
 * disk, the file goes back to where its ratings and edits are.
 */
export async function moveFile(source: PlannedSource, destPath: string, record: () => void): Promise<void> {
  await assertUnchanged(source);
  // The file is not linked: a cloud drive would take the link for a new file, and upload it again.
  await moveWithoutOverwrite(source.sourcePath, destPath);
  try {
    // The new name must be on the disk before ratings and edits follow. After a power cut, these could else belong to
    // another photo.
    await flushName(destPath);
    record();
  } catch (error) {
    await moveWithoutOverwrite(destPath, source.sourcePath);
    throw error;
  }
}

async function assertUnchanged({ sourcePath, size, sourceMtimeMs }: PlannedSource): Promise<void> {
  if (!sameSourceVersion(await stat(sourcePath), size, sourceMtimeMs))
    throw new TransferSourceChangedError(sourcePath);
}
