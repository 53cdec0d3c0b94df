// All that import and organize write. No file is ever replaced, and none bears its final name before it is whole.
import { randomUUID } from 'node:crypto';
import { type FileHandle, link, mkdir, open, rename, rm, stat, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { Mutex } from 'es-toolkit';
import { hasErrorCode } from '../../common/base/errors.ts';
import { withLock } from '../../common/base/withLock.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import type { TransferItem } from '../../common/organize/transfer.ts';
import { computeFileSha256, readInChunks, sha256Readable } from './hashing.ts';
import { statusOfName } from './planChannel.ts';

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
 * Copies a file with its time, writes it through to the disk, reads it back, and only then gives it its name. Answers
 * its SHA-256. Fails with the code EEXIST when the name is taken.
 */
export async function copyFileAtomically(source: PlannedSource, destPath: string): Promise<string> {
  const { dir, base } = path.parse(destPath);
  const partPath = path.join(dir, `.${base}.kivo-part-${process.pid}-${randomUUID()}`);
  await assertUnchanged(source);
  try {
    const sha256 = await writePart(source, partPath);
    if ((await computeFileSha256(partPath)) !== sha256)
      throw new Error(`The copy differs from its source and was discarded: ${destPath}`);
    await commitPart(partPath, destPath);
    return sha256;
  } finally {
    await discard(partPath);
  }
}

async function writePart(source: PlannedSource, partPath: string): Promise<string> {
  await using part = await open(partPath, 'wx');
  let size = 0;
  const append = (chunk: Buffer) => {
    size += chunk.length;
    return part.appendFile(chunk);
  };
  const sha256 = await withLock(sourceMutex, () =>
    sha256Readable(readInChunks(source.sourcePath), undefined, append),
  );
  await assertUnchanged(source);
  if (size !== source.size) throw new TransferSourceChangedError(source.sourcePath);
  await keepTime(part, source.sourceMtimeMs);
  await part.sync();
  return sha256;
}

/** Some network shares take no times. A photo with a new one is better than none. */
const keepTime = (file: FileHandle, mtimeMs: number) =>
  file.utimes(new Date(), mtimeMs / 1000).catch(() => {});

/** A link takes the name and fills it in one step. Cards and exFAT disks know no links. */
async function commitPart(partPath: string, destPath: string): Promise<void> {
  try {
    await link(partPath, destPath);
  } catch (error) {
    if (hasErrorCode(error, 'EEXIST')) throw error;
    await renameWithoutReplacing(partPath, destPath);
  }
}

/** Within one volume. Fails with the code EEXIST when the name is taken. */
export async function moveFile(source: PlannedSource, destPath: string): Promise<void> {
  await assertUnchanged(source);
  // Not by a link, which a cloud drive would take for a new file, and upload again.
  await renameWithoutReplacing(source.sourcePath, destPath);
}

/** A rename replaces whatever is there, so the name is first taken by an empty file of our own. */
async function renameWithoutReplacing(from: string, to: string): Promise<void> {
  await writeFile(to, '', { flag: 'wx' });
  try {
    await rename(from, to);
  } catch (error) {
    // A share can report a failure for a rename that it has carried out.
    if ((await stat(to).catch(() => null))?.size === 0) await discard(to);
    throw error;
  }
}

async function assertUnchanged({ sourcePath, size, sourceMtimeMs }: PlannedSource): Promise<void> {
  if (!sameSourceVersion(await stat(sourcePath), size, sourceMtimeMs))
    throw new TransferSourceChangedError(sourcePath);
}

/** What is left over does no harm, and must not hide the outcome of the transfer. */
const discard = (filePath: string) =>
  rm(filePath, { force: true }).catch((error) => console.warn(`[transfer] ${filePath} is left over:`, error));

/** Makes a folder with its parents, so that they survive a power cut. */
export async function makeFolder(folder: string): Promise<void> {
  const parent = path.dirname(folder);
  if (await statusOfName(folder)) return;
  if (parent !== folder) await makeFolder(parent);
  // It may have been made for another month meanwhile.
  await mkdir(folder, { recursive: true });
  await flushFolder(parent);
}

/** Writes the names in a folder through to the disk. Windows and some shares offer no way to do that. */
export async function flushFolder(folder: string): Promise<void> {
  try {
    await using handle = await open(folder);
    await handle.sync();
  } catch (error) {
    if (!hasErrorCode(error, 'EPERM', 'EACCES', 'EISDIR', 'EINVAL', 'ENOTSUP', 'ENOSYS', 'EBADF'))
      throw error;
  }
}
