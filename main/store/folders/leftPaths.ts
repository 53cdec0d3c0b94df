import path from 'node:path';
import { LruCache } from '../../../common/base/lruCache.ts';
import { withoutTrailingSeparator } from './paths.ts';
import { getFileFolderPath } from './roots.ts';

const MAX_PATHS = 10_000;

interface Move {
  newPath: string;
  /** Later moves have higher numbers. */
  number: number;
}

/** Where photos and whole folders have moved in this run, by their old paths. */
const moves = new LruCache<Move>(() => MAX_PATHS);
let lastNumber = 0;
/**
 * When a folder has moved, and later another photo is found at one of its old paths, that path means the new photo. So
 * the moves up to then, of which this is the last number, don't count for it any more.
 */
const lastBefore = new LruCache<number>(() => MAX_PATHS);

export function noteLeftPaths(newPaths: ReadonlyMap<string, string>): void {
  for (const newPath of newPaths.values()) moves.delete(newPath);
  for (const [oldPath, newPath] of newPaths)
    moves.set(withoutTrailingSeparator(oldPath), {
      newPath: withoutTrailingSeparator(newPath),
      number: ++lastNumber,
    });
}

/** Call this when another photo is found at a path that one has left: from then on, the path means the new photo. */
export function forgetLeftPath(filePath: string): void {
  moves.delete(filePath);
  // A scan calls this for each new file, and mostly nothing has moved.
  if (lastNumber > 0 && moveOf(filePath, 0)) lastBefore.set(filePath, lastNumber);
}

/** Whether a photo has left the path, and no other was found there since. */
export const hasLeftPath = (filePath: string): boolean => moves.has(filePath);

const leaving = new Set<string>();

/** Call this when photos were copied to their new place, before their records move and the old files are deleted. */
export function beginLeaving(filePaths: Iterable<string>): void {
  for (const filePath of filePaths) leaving.add(filePath);
}

/** Call this when the old file was deleted, or stays where it is. */
export function endLeaving(filePath: string): void {
  leaving.delete(filePath);
}

/** Whether the file at this path is only the remainder of a photo that has moved, and will be deleted. */
export const isLeaving = (filePath: string): boolean => leaving.has(filePath);

/**
 * The path under which the records of a photo are stored, for a window that may still know the photo by a path that it
 * has left. Stored under the old path, a mark or an edit would go to the next photo of that name.
 */
export function pathOfRecords(filePath: string): string {
  return follow(filePath, lastBefore.get(filePath) ?? 0);
}

/** Follows a photo from one move to the next. Earlier moves from the same path were moves of other photos. */
function follow(filePath: string, after: number): string {
  const move = moveOf(filePath, after);
  if (!move || getFileFolderPath(filePath) !== null) return filePath;
  return follow(move.newPath, move.number);
}

function moveOf(filePath: string, after: number): Move | null {
  for (let place = filePath; ; place = path.dirname(place)) {
    const left = withoutTrailingSeparator(place);
    const move = moves.get(left);
    if (move && move.number > after) return { ...move, newPath: move.newPath + filePath.slice(left.length) };
    if (path.dirname(place) === place) return null;
  }
}
