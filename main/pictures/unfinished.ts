import { mkdirSync, rmSync } from 'node:fs';
import path from 'node:path';
import { getThumbnailDir } from '../store/index.ts';

/**
 * On the thumbnails' disk, so that a rename is atomic, and a folder of its own, so that leftovers are found
 * quickly.
 */
const folder = () => path.join(getThumbnailDir(), 'unfinished');

/** Where thumbnails and strips lie until they are whole and take their own name. */
export function unfinishedFolder(): string {
  // Clearing the caches removes the folder.
  mkdirSync(folder(), { recursive: true });
  return folder();
}

/** Removes what the last run was cut off from finishing. To be called before anything is made. */
export function removeUnfinished(): void {
  try {
    rmSync(folder(), { recursive: true, force: true });
  } catch (error) {
    console.warn('[thumb-batch] unfinished thumbnails could not be removed:', error);
  }
}
