import { readdir, rm } from 'node:fs/promises';
import path from 'node:path';
import { type Page, sendTo } from '../../bridge/main/index.ts';
import { inspectFile, jpegParts } from '../containers/index.ts';
import { getThumbnailDir } from '../store/index.ts';
import { THUMBNAIL_LONG_EDGE, THUMBNAIL_SUFFIX } from './thumbnailFiles.ts';
import { writeThumbnail } from './writeThumbnail.ts';

const PROGRESS_STEP = 50;
/** Earlier versions left their temporary files among the thumbnails when they were interrupted. */
const LEGACY_TEMPORARY_PREFIX = 'vexa_thumb_';

/** Shrinks the thumbnails that earlier versions made larger than they need to be, and removes the unfinished ones. */
export async function compressThumbnailCache(page: Page): Promise<void> {
  const names = await readdir(getThumbnailDir()).catch(() => []);
  for (const name of names.filter((each) => each.startsWith(LEGACY_TEMPORARY_PREFIX)))
    await rm(path.join(getThumbnailDir(), name), { recursive: true, force: true });

  const thumbnails = names.filter((name) => name.endsWith(THUMBNAIL_SUFFIX));
  const total = thumbnails.length;
  let compressed = 0;
  if (names.length > 0) sendTo(page, 'onCompressThumbnailProgress', { current: 0, total });
  for (const [index, name] of thumbnails.entries()) {
    if (await shrink(path.join(getThumbnailDir(), name))) compressed++;
    const current = index + 1;
    if (current % PROGRESS_STEP === 0) sendTo(page, 'onCompressThumbnailProgress', { current, total });
  }
  sendTo(page, 'onCompressThumbnailComplete', { compressed, skipped: total - compressed });
}

/** Answers whether the thumbnail was too large, and is no longer. */
async function shrink(thumbPath: string): Promise<boolean> {
  const frame = await inspectFile(thumbPath, (bytes) => jpegParts(bytes)?.frame);
  if (!frame || Math.max(frame.width, frame.height) <= THUMBNAIL_LONG_EDGE) return false;
  try {
    await writeThumbnail(thumbPath, thumbPath);
    return true;
  } catch (error) {
    console.warn(`[thumb-batch] ${thumbPath}:`, error);
    return false;
  }
}
