import { rm, stat } from 'node:fs/promises';
import { broadcastAll } from '../../bridge/main/index.ts';
import type { Outcome } from '../../common/base/outcome.ts';
import { SharedWork } from '../../common/base/sharedWork.ts';
import { computeFileHash, isOfFormerRoot, type NewThumbnail, setCachedThumbnail } from '../store/index.ts';
import { findPicture, type SourcePicture } from './sourcePicture.ts';
import { recordedPaths, removeReplaced, THUMBNAIL_LONG_EDGE, thumbnailPathOf } from './thumbnailFiles.ts';
import { writeThumbnail } from './writeThumbnail.ts';

type MadeThumbnail = Outcome<{ ok: true; thumbPath: string }>;
type FileVersion = Pick<NewThumbnail, 'filePath' | 'hash' | 'fileSize' | 'mtime'>;

const LONGEST_WAIT_MS = 60_000;
/** A file that changed so recently may still be written. */
const JUST_WRITTEN_MS = 10_000;

const NOT_FOUND: MadeThumbnail = { ok: false, error: 'The file is not to be found' };
const REMOVED: MadeThumbnail = { ok: false, error: 'Its folder was removed from the library' };
export const NO_ANSWER: MadeThumbnail = { ok: false, error: 'The disk does not answer' };

const making = new SharedWork<MadeThumbnail>();
/** The versions of files that yielded no thumbnail in this run; null for a file that was missing. */
const failures = new Map<string, string | null>();
/** Files on shares that have gone away. Each question to them takes a thread away from all others. */
const silent = new Set<string>();

/** Makes a thumbnail from the file itself, and records it. Whoever asks meanwhile shares it. Never rejects. */
export async function makeThumbnail(filePath: string): Promise<MadeThumbnail> {
  if (silent.has(filePath)) return NO_ANSWER;
  const { promise: tooLate, resolve } = Promise.withResolvers<MadeThumbnail>();
  const timer = setTimeout(() => {
    silent.add(filePath);
    resolve(NO_ANSWER);
  }, LONGEST_WAIT_MS);
  const made = making.do(filePath, () =>
    makeFrom(filePath, () => findPicture(filePath, THUMBNAIL_LONG_EDGE)),
  );
  void made.then(() => silent.delete(filePath));
  try {
    return await Promise.race([made, tooLate]);
  } finally {
    clearTimeout(timer);
  }
}

/**
 * Whether it is no use to try again now. A scan tells of files that have changed, so one that is still being written
 * is not tried over and over.
 */
export async function hasFailed(filePath: string): Promise<boolean> {
  if (silent.has(filePath)) return true;
  const failed = failures.get(filePath);
  if (failed === undefined) return false;
  const version = await versionOf(filePath);
  const isJustWritten = version !== null && Math.abs(Date.now() - version.mtime) < JUST_WRITTEN_MS;
  return isJustWritten || failed === (version?.hash ?? null);
}

/** Replaces a file's thumbnail by one from a better picture, such as a RAW decode, and tells the windows. */
export async function updateThumbnailCache(filePath: string, picture: SourcePicture): Promise<void> {
  const made = await makeFrom(filePath, async () => picture);
  if (made.ok) broadcastAll('onThumbnailUpdated', filePath);
  else console.warn(`[thumb-batch] ${filePath}: ${made.error}`);
}

type FindPicture = () => Promise<Outcome<SourcePicture>>;

async function makeFrom(filePath: string, find: FindPicture): Promise<MadeThumbnail> {
  const version = await versionOf(filePath);
  const made = version ? await makeOf(version, find) : NOT_FOUND;
  if (made.ok) failures.delete(filePath);
  else if (made !== REMOVED) failures.set(filePath, version?.hash ?? null);
  return made;
}

async function makeOf(version: FileVersion, find: FindPicture): Promise<MadeThumbnail> {
  const { filePath, hash } = version;
  try {
    if (isOfFormerRoot(filePath)) return REMOVED;
    const picture = await find();
    if (!picture.ok) return picture;
    const thumbPath = thumbnailPathOf(filePath, hash);
    await writeThumbnail(picture.image, thumbPath);
    const isUnchanged = (await versionOf(filePath))?.hash === hash;
    if (!isUnchanged) return { ok: false, error: 'The file has changed meanwhile' };

    if (isOfFormerRoot(filePath)) {
      await rm(thumbPath);
      return REMOVED;
    }

    const replaced = recordedPaths(filePath).filter((each) => each !== thumbPath);
    const { isUpright: preRotated, orientation } = picture;
    setCachedThumbnail({ ...version, thumbPath, preRotated, orientation });
    removeReplaced(filePath, replaced).catch((error) => console.warn('[thumb-batch]', error));
    return { ok: true, thumbPath };
  } catch (error) {
    return { ok: false, error: error instanceof Error ? error.message : String(error) };
  }
}

/** Null when the file isn't to be found. */
async function versionOf(filePath: string): Promise<FileVersion | null> {
  const found = await stat(filePath).catch(() => null);
  if (!found) return null;
  const { size: fileSize, mtimeMs: mtime } = found;
  return { filePath, hash: computeFileHash(filePath, fileSize, mtime), fileSize, mtime };
}
