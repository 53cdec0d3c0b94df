import { rm } from 'node:fs/promises';
import path from 'node:path';
import { userDataFolder } from '../userDataFolder.ts';
import { withTrailingSeparator } from '../withTrailingSeparator.ts';

const PHOTO_REVIEW_CACHE_DIR_NAME = 'photo_review_cache';

/** Holds the thumbnail and the card of every critique. */
export const critiqueFolder = () => path.join(userDataFolder(), PHOTO_REVIEW_CACHE_DIR_NAME);

/** The paths of a critique's pictures come from the helper, and must not lead us to read or delete anything else. */
export const isInCritiqueFolder = (filePath: string) =>
  path.resolve(filePath).startsWith(withTrailingSeparator(critiqueFolder()));

/** Never rejects: a picture that stays behind does no harm. */
export async function removeFromCritiqueFolder(filePath: string): Promise<void> {
  if (!isInCritiqueFolder(filePath)) return;
  await rm(filePath, { force: true }).catch((error) =>
    console.warn(`[photo-review] could not remove ${filePath}:`, error),
  );
}
