import { readdirSync } from 'node:fs';
import { rm, stat } from 'node:fs/promises';
import path from 'node:path';
import type { CachedEntry } from '../../../common/library/mediaFile.ts';
import { library } from '../connection.ts';
import { getClearedThumbnails } from './cacheClearing.ts';
import { editedPreviewCachePath, getEditedPreviewDir, getThumbnailDir } from './derivedFiles.ts';
import { computeFileHash } from './fileHash.ts';

// Finds and deletes pictures that no photo uses any more. For example, a photo that was saved again gets a new
// thumbnail, and the old one stays behind if the program is closed first.

/** How long an unused picture is kept. A new one may be just about to be recorded, or may be wanted again. */
const KEPT_MS = 30 * 24 * 60 * 60_000;

/** The names of pictures that may be deleted. All other files in these folders are left alone. */
const PICTURE_NAME = /^[0-9a-f]{64}\w*_thumb\.jpg$|^[0-9a-f]{64}_scrub$|^[0-9a-f]{24}_edited_preview\.jpg$/;

/**
 * Finds thumbnails, scrub strips and edited previews that no file uses. This goes through the whole library, so it is
 * done in a thread.
 */
export const findUnusedPictures = (): string[] => [
  ...unusedIn(getThumbnailDir(), thumbnails(), scrubStrips()),
  ...unusedIn(getEditedPreviewDir(), editedPreviews()),
];

function unusedIn(folder: string, ...used: Iterable<string>[]): string[] {
  const unused = new Set(readdirSync(folder).filter((name) => PICTURE_NAME.test(name)));
  for (const pictures of used) for (const picture of pictures) unused.delete(path.basename(picture));
  return Array.from(unused, (name) => path.join(folder, name));
}

const thumbnails = () =>
  library()
    .prepare<[], string>(
      `SELECT thumbPath FROM cache WHERE thumbPath IS NOT NULL
       UNION ALL SELECT thumbPath FROM file_index WHERE thumbPath IS NOT NULL`,
    )
    .pluck()
    .iterate();

/**
 * The names of all scrub strips in use, except for those of RAW clips' proxies. Such a strip is made again when the
 * mouse moves over the clip's card.
 */
function* scrubStrips(): Generator<string> {
  const clips = library().prepare<[], Pick<CachedEntry, 'filePath' | 'hash' | 'fileSize' | 'mtime'>>(
    'SELECT filePath, hash, fileSize, mtime FROM cache WHERE scrubReady',
  );
  for (const { filePath, hash, fileSize, mtime } of clips.iterate()) {
    // A strip is named after the path of its clip. A clip that was moved uses the strip of its old path until there is
    // a new one.
    yield `${hash}_scrub`;
    yield `${computeFileHash(filePath, fileSize, mtime)}_scrub`;
  }
}

function* editedPreviews(): Generator<string> {
  // The edited preview of a photo in the trash is still named after the photo's original path.
  const edits = library().prepare<[], { filePath: string; hash: string | null }>(`
    SELECT ifnull(originalPath, filePath) AS filePath, hash
    FROM edit_params LEFT JOIN cache USING (filePath) LEFT JOIN trash_entries ON trashPath = filePath`);
  for (const { filePath, hash } of edits.iterate()) yield editedPreviewCachePath(filePath, hash);
}

/**
 * Deletes unused pictures, but none that were made lately, or that a window may still show. A picture that can't be
 * deleted stays behind.
 */
export async function deleteUnusedPictures(pictures: readonly string[]): Promise<void> {
  const shown = getClearedThumbnails();
  for (const picture of pictures.filter((each) => !shown.has(each))) {
    try {
      const { ctimeMs } = await stat(picture);
      if (Date.now() - ctimeMs > KEPT_MS) await rm(picture, { recursive: true });
    } catch (error) {
      console.warn('[cache] an unused picture stays:', error);
    }
  }
}
