import { hash } from 'node:crypto';
import { copyFile, lstat, rm, utimes } from 'node:fs/promises';
import path from 'node:path';
import { type SeenVersion, sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { putInPlace, tryHardLink } from '../files/index.ts';
import { runHelper } from '../programs/index.ts';
import { isTransferSourceMaterialized } from '../scan/index.ts';

/**
 * Hard-links a file to a second path or, where that is impossible, copies it with its modification time. Never
 * overwrites, and never leaves an incomplete file under the target's name. Answers which version of the file it was.
 */
export async function duplicate(from: string, to: string): Promise<SeenVersion> {
  const source = await lstat(from);
  if (!source.isFile()) throw new Error('It is not a file');
  // A file that a cloud service has yet to fetch must be copied, since a link would not fetch it.
  if (isTransferSourceMaterialized(from, source) && (await tryHardLink(from, to))) return source;

  const partial = partialPathOf(to);
  // A partial file that an earlier run could not remove may be a second name of a finished photo. Writing into it would
  // change that photo.
  await rm(partial, { force: true });
  await copyFile(from, partial);
  if (process.platform === 'darwin') await copyFinderTags(from, partial);
  // Some network shares take no times. A photo with a new one is better than none.
  await utimes(partial, source.atimeMs / 1000, source.mtimeMs / 1000).catch(() => {});
  const copy = await lstat(partial);
  const isWhole = copy.size === source.size;
  if (!isWhole || !sameSourceVersion(await lstat(from), source.size, source.mtimeMs))
    throw new Error('It has changed while it was copied');
  await putInPlace(partial, to);
  return source;
}

const FINDER_TAGS = 'com.apple.metadata:_kMDItemUserTags';

/** Node copies only the content of a file. A photo without its tags is better than none, so this never fails. */
async function copyFinderTags(from: string, to: string): Promise<void> {
  const xattr = (...args: string[]) => runHelper('/usr/bin/xattr', args, { timeoutMs: 5_000 });
  const tags = await xattr('-px', FINDER_TAGS, from);
  if (tags.ok) await xattr('-wx', FINDER_TAGS, tags.output.toString(), to);
}

/**
 * The hidden temporary file that a copy is written to, before it gets its final name. That may be as long as names get,
 * so this one doesn't contain it.
 */
export function partialPathOf(filePath: string): string {
  const { dir, base } = path.parse(filePath);
  return path.join(dir, `.kivoma-${hash('sha256', base).slice(0, 24)}.partial`);
}
