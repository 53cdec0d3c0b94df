import { readdirSync } from 'node:fs';
import { rm, stat } from 'node:fs/promises';
import path from 'node:path';
import type { CachedEntry } from '../../../common/library/mediaFile.ts';
import { library } from '../connection.ts';
import { getClearedThumbnails } from './cacheClearing.ts';
import { editedPreviewCachePath, getEditedPreviewDir, getThumbnailDir } from './derivedFiles.ts';
import { computeFileHash } from './fileHash.ts';

// A photo that was saved anew gets new pictures. The old ones stay behind, for instance when the program is closed first.

/** A picture that was made later than this may be just about to be recorded, or wanted again. */
const KEPT_MS = 30 * 24 * 60 * 60_000;

/** Whatever else lies in the folders is left alone. */
const PICTURE_NAME = /^[0-9a-f]{64}\w*_thumb\.jpg$|^[0-9a-f]{64}_scrub$|^[0-9a-f]{24}_edited_preview\.jpg$/;

/**
 * The thumbnails, scrub strips and edited previews that no file has. Looks through the whole library, so it is called in
 * a thread.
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

/** That of a RAW clip's proxy is not among them. It is made anew when the mouse moves over the clip's card again. */
function* scrubStrips(): Generator<string> {
  const clips = library().prepare<[], Pick<CachedEntry, 'filePath' | 'hash' | 'fileSize' | 'mtime'>>(
    'SELECT filePath, hash, fileSize, mtime FROM cache WHERE scrubReady',
  );
  for (const { filePath, hash, fileSize, mtime } of clips.iterate()) {
    // A clip that was moved has the strip of its old path until the next is made.
    yield `${hash}_scrub`;
    yield `${computeFileHash(filePath, fileSize, mtime)}_scrub`;
  }
}

function* editedPreviews(): Generator<string> {
  // That of a photo in the trash keeps the name that it had before.
  const edits = library().prepare<[], { filePath: string; hash: string | null }>(`
    SELECT ifnull(originalPath, filePath) AS filePath, hash
    FROM edit_params LEFT JOIN cache USING (filePath) LEFT JOIN trash_entries ON trashPath = filePath`);
  for (const { filePath, hash } of edits.iterate()) yield editedPreviewCachePath(filePath, hash);
}

/** Deletes those that were not made lately, and that no window can show. What can't be deleted stays behind. */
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
