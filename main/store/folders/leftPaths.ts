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

/** By the paths that photos, or folders with all in them, have left in this run. */
const moves = new LruCache<Move>(() => MAX_PATHS);
let lastNumber = 0;

export function noteLeftPaths(newPaths: ReadonlyMap<string, string>): void {
  for (const newPath of newPaths.values()) moves.delete(newPath);
  for (const [oldPath, newPath] of newPaths)
    moves.set(withoutTrailingSeparator(oldPath), {
      newPath: withoutTrailingSeparator(newPath),
      number: ++lastNumber,
    });
}

/** To be called when another photo is found at a path: from then on, the path means that one. */
export function forgetLeftPath(filePath: string): void {
  moves.delete(filePath);
}

/** Whether a photo has left the path, and no other was found there since. */
export const hasLeftPath = (filePath: string): boolean => moves.has(filePath);

const leaving = new Set<string>();

/** To be called for photos that were copied, before they are known by their new paths. */
export function beginLeaving(filePaths: Iterable<string>): void {
  for (const filePath of filePaths) leaving.add(filePath);
}

/** To be called when the file was deleted from its old path, or stays there. */
export function endLeaving(filePath: string): void {
  leaving.delete(filePath);
}

/** Whether the file at the path is that of a photo which leaves it, and is only still to be deleted there. */
export const isLeaving = (filePath: string): boolean => leaving.has(filePath);

/**
 * Where the records are of a photo that a window still knows by a path which it has left. Stored under that, a mark or an
 * edit would go to the next photo of the name.
 */
export function pathOfRecords(filePath: string): string {
  return follow(filePath, 0);
}

/** Only later moves can have taken a photo on from where an earlier one has brought it. */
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
