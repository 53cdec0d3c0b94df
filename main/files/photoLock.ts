import { Mutex } from 'es-toolkit';
import { withLock } from '../../common/base/withLock.ts';

/** Stores what is being edited in these photos. */
type SaveEdits = (filePaths: readonly string[]) => Promise<unknown>;

const mutex = new Mutex();
let saveEdits: SaveEdits | undefined;

export function saveBeforeMoves(save: SaveEdits): void {
  saveEdits = save;
}

/**
 * Whatever takes photos out of their folders, or brings them back, is done one after the other: the trash must not take
 * a photo while it is moved to its month, nor be emptied while it is filled. What is being edited in the photos that are
 * to leave is stored first. Stored later, it would stay behind, and be applied to the next photo of that name.
 */
export function withPhotoLock<Result>(
  leaving: readonly string[],
  work: () => Promise<Result>,
): Promise<Result> {
  return withLock(mutex, async () => {
    await saveEdits?.(leaving);
    return work();
  });
}
