import { rm, stat } from 'node:fs/promises';
import { broadcastAll } from '../../bridge/main/index.ts';
import { failureOf, type Outcome } from '../../common/base/outcome.ts';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { recognizePhoto } from '../folders/index.ts';
import { getFFmpegPath } from '../programs/index.ts';
import {
  computeFileHash,
  getCachedEntryReadOnly,
  isListedOtherwise,
  isUnderFormerRoot,
  type NewThumbnail,
} from '../store/index.ts';
import { askDisk, isDiskSilent, isFileStuck } from '../volumes/index.ts';
import { findEditedPreview } from './editedPictures.ts';
import { forThumbnail } from './readPicture.ts';
import { announceThumbnail, type ShownThumbnail } from './shownThumbnail.ts';
import { type SourcePicture, withPicture } from './sourcePicture.ts';
import { replaceThumbnail, THUMBNAIL_LONG_EDGE, thumbnailPathOf } from './thumbnailFiles.ts';
import { orientationOf } from './uprightness.ts';
import { writeThumbnail } from './writeThumbnail.ts';

type MadeThumbnail = Outcome<{ ok: true } & ShownThumbnail>;
type FileVersion = Pick<NewThumbnail, 'filePath' | 'hash' | 'fileSize' | 'mtime'>;

/** How often to look whether a file still answers. */
const LOOK_MS = 10_000;
/** A file that changed so recently may still be written. */
const JUST_WRITTEN_MS = 10_000;

const NOT_FOUND: MadeThumbnail = { ok: false, error: 'The file is not to be found' };
const REMOVED: MadeThumbnail = { ok: false, error: 'Its folder was removed from the library' };
export const TIMED_OUT: MadeThumbnail = { ok: false, error: 'The disk does not answer' };

const inFlight = new SingleFlight<MadeThumbnail>();
/** By file, the attempts that yielded no thumbnail in this run. */
const failures = new Map<string, string | null>();
/**
 * Names an attempt by the file's version and by ffmpeg, since a clip is worth another attempt once ffmpeg is installed.
 * Null for a missing file.
 */
const attemptOn = (version: FileVersion | null) => version && `${version.hash} ${getFFmpegPath()}`;

/** The picture that a thumbnail is made from. */
interface Source extends SourcePicture {
  /** The time of the edit that it shows. */
  editedAt?: number;
}

/**
 * Makes a thumbnail from the picture of the file's edit or else from the file itself, and records it. Concurrent calls
 * share the work. Never rejects. `onRead` is called once the file's disk is no longer needed.
 */
export async function makeThumbnail(filePath: string, onRead?: () => void): Promise<MadeThumbnail> {
  // Each further attempt to read a file that is stuck would block another thread.
  if (isFileStuck(filePath) || isDiskSilent(filePath)) return TIMED_OUT;
  const find: FindPicture = async (write, version) =>
    (await withEditedPicture(version, write)) ?? withPicture(filePath, THUMBNAIL_LONG_EDGE, write);
  const making = inFlight.run(filePath, () => forThumbnail(() => makeFrom(filePath, find, onRead)));
  let made: MadeThumbnail | undefined;
  do made = await withTimeLimit(LOOK_MS, making);
  while (!made && !isFileStuck(filePath));
  if (!made) void making.then((late) => late.ok && announceThumbnail(filePath, late));
  return made && (made.ok || !isDiskSilent(filePath)) ? made : TIMED_OUT;
}

/**
 * Whether a retry is pointless for now. A file that is still being written is not retried: the next scan reports
 * it as changed.
 */
export async function hasFailed(filePath: string): Promise<boolean> {
  if (isFileStuck(filePath)) return true;
  const failed = failures.get(filePath);
  if (failed === undefined) return false;
  const version = await versionOf(filePath);
  const isJustWritten = version !== null && Math.abs(Date.now() - version.mtime) < JUST_WRITTEN_MS;
  return isJustWritten || failed === attemptOn(version);
}

/** Has files tried again that may be readable by now. */
export function forgetFailures(filePaths: readonly string[]): void {
  for (const filePath of filePaths) failures.delete(filePath);
}

/** Replaces a file's thumbnail by one from a better picture, such as a RAW decode, and notifies the windows. */
export async function updateThumbnailCache(filePath: string, picture: SourcePicture): Promise<void> {
  const made = await makeFrom(filePath, (write) => write(picture));
  if (made.ok) broadcastAll('onThumbnailUpdated', filePath);
  else console.warn(`[thumb-batch] ${filePath}: ${made.error}`);
}

type Write = (picture: Source) => Promise<Source>;

/** Finds a picture of the file that can be written, has it written, and answers it. */
type FindPicture = (write: Write, version: FileVersion) => Promise<Outcome<Source>>;

/** Null when this version of the file has no picture of its stored edit, or that can't be read. */
async function withEditedPicture(
  { filePath, fileSize: size, mtime: mtimeMs }: FileVersion,
  write: Write,
): Promise<Source | null> {
  const known = getCachedEntryReadOnly(filePath);
  const isKnown = known && sameSourceVersion({ size, mtimeMs }, known.fileSize, known.mtime);
  const preview = isKnown && (await findEditedPreview(filePath));
  if (!preview) return null;
  const orientation = await orientationOf(filePath);
  const { path: image, editedAt } = preview;
  return write({ ok: true, image, orientation, isUpright: true, editedAt }).catch((error) => {
    console.warn(`[thumb-batch] ${image}:`, error);
    return null;
  });
}

async function makeFrom(filePath: string, find: FindPicture, onRead?: () => void): Promise<MadeThumbnail> {
  const version = await versionOf(filePath);
  const made = version ? await makeOf(version, find, onRead) : NOT_FOUND;
  if (made.ok) failures.delete(filePath);
  else if (made !== REMOVED && !isDiskSilent(filePath)) failures.set(filePath, attemptOn(version));
  return made;
}

async function makeOf(version: FileVersion, find: FindPicture, onRead?: () => void): Promise<MadeThumbnail> {
  const { filePath, hash } = version;
  try {
    if (isUnderFormerRoot(filePath)) return REMOVED;
    const pathOf = ({ editedAt }: Source) => thumbnailPathOf(filePath, hash, editedAt);
    const picture = await find(async (found) => {
      await writeThumbnail(found.image, pathOf(found), onRead);
      return found;
    }, version);
    if (!picture.ok) return picture;
    const thumbPath = pathOf(picture);
    const isUnchanged = (await versionOf(filePath))?.hash === hash;
    if (!isUnchanged) return { ok: false, error: 'The file has changed meanwhile' };

    if (isUnderFormerRoot(filePath)) {
      await rm(thumbPath);
      return REMOVED;
    }

    // Another photo may have come to the path, alone or with its folder. The first one must not get this thumbnail.
    if (isListedOtherwise(version)) await recognizePhoto(filePath);
    const { isUpright: preRotated, orientation } = picture;
    replaceThumbnail({ ...version, thumbPath, preRotated, orientation });
    return { ok: true, path: thumbPath, preRotated };
  } catch (error) {
    return failureOf(error);
  }
}

/** Null when the file isn't to be found. */
async function versionOf(filePath: string): Promise<FileVersion | null> {
  const found = await askDisk(filePath, () => stat(filePath)).catch(() => null);
  if (!found) return null;
  const { size: fileSize, mtimeMs: mtime } = found;
  return { filePath, hash: computeFileHash(filePath, fileSize, mtime), fileSize, mtime };
}
