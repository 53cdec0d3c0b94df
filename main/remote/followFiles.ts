// What is kept here by the paths of files, when those have moved within the library or left it.
import { followInSessions } from './editing/sessions.ts';
import { followSelectedFiles } from './editing/socketMessages.ts';
import { followInWorker } from './editing/worker.ts';
import { followIds, type NewPaths } from './listing/fileIds.ts';

const changes: [leftPath: string, newPath: string | null][] = [];

/** To be called while the library changes. The files are followed as soon as it has. */
export function followFile(leftPath: string, newPath: string | null): void {
  if (changes.push([leftPath, newPath]) === 1) queueMicrotask(followFiles);
}

function followFiles(): void {
  const newPaths = newPathsAfter(changes.splice(0));
  followIds(newPaths);
  followInSessions(newPaths);
  followInWorker(newPaths);
  followSelectedFiles(newPaths);
}

/** Files that change places stop at others between. */
function newPathsAfter(steps: typeof changes): NewPaths {
  const [newPaths, firstPaths] = [new Map<string, string | null>(), new Map<string, string>()];
  for (const [leftPath, newPath] of steps) {
    const firstPath = firstPaths.get(leftPath) ?? leftPath;
    firstPaths.delete(leftPath);
    if (newPath !== null) firstPaths.set(newPath, firstPath);
    newPaths.set(firstPath, newPath);
  }
  return newPaths;
}
