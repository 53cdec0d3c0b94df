// Ids, edits and jobs of phones are kept by the paths of files. They follow a file that moves within the library, and
// are dropped when it leaves the library.
import { followChanges } from './editing/newerChanges.ts';
import { followInSessions } from './editing/sessions.ts';
import { followSelectedFiles } from './editing/socketMessages.ts';
import { followInWorker } from './editing/worker.ts';
import { followIds, type NewPaths } from './listing/fileIds.ts';

const changes: [leftPath: string, newPath: string | null][] = [];

/**
 * To be called for each file while the library changes. All of them are followed together, as soon as the change is
 * done.
 */
export function followFile(leftPath: string, newPath: string | null): void {
  if (changes.push([leftPath, newPath]) === 1) queueMicrotask(followFiles);
}

function followFiles(): void {
  const newPaths = newPathsAfter(changes.splice(0));
  followIds(newPaths);
  followChanges(newPaths);
  followInSessions(newPaths);
  followInWorker(newPaths);
  followSelectedFiles(newPaths);
}

/**
 * Where each file is after all steps. Two files that change places need a third path, so a file can take several steps.
 */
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
