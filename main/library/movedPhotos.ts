import { setImmediate as nextTurn } from 'node:timers/promises';
import { broadcastMarks, broadcastRemovedFiles } from '../folders/index.ts';
import { pathOfRecords } from '../store/index.ts';

/**
 * Answers the present paths of photos that a window is marking. The window may know some by paths that they have just
 * left, and shows the marks there already. So all windows are then told of the new paths.
 */
export function findMarked(given: readonly string[]): string[] {
  const newPaths = new Map(given.map((filePath) => [filePath, pathOfRecords(filePath)]));
  const moved = [...newPaths].filter(([filePath, newPath]) => filePath !== newPath);
  if (moved.length > 0) report(moved).catch((error) => console.error('[library]', error));
  return [...newPaths.values()];
}

async function report(moved: readonly [oldPath: string, newPath: string][]): Promise<void> {
  await nextTurn();
  broadcastRemovedFiles(moved.map(([oldPath]) => oldPath));
  await broadcastMarks(moved.map(([, newPath]) => newPath));
}
