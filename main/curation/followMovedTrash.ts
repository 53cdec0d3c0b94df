import { existsSync } from 'node:fs';
import path from 'node:path';
import { getAllTrashEntries, inTransaction, moveRecords, setTrashPath } from '../store/index.ts';
import { getTrashDir, isInTrash } from './trashFolder.ts';

/**
 * The user-data folder was renamed, or copied to another machine, and the trash along with it: finds its photos at their
 * new paths.
 */
export function followMovedTrash(): void {
  const moved = getAllTrashEntries().flatMap(({ id, trashPath, trashUnitId }) => {
    const place = path.join(trashUnitId, path.basename(trashPath));
    const newPath = path.join(getTrashDir(), place);
    const wasInTrash = trashPath.endsWith(path.join(path.sep, 'trash', place));
    return wasInTrash && !isInTrash(trashPath) && existsSync(newPath) ? [{ id, trashPath, newPath }] : [];
  });
  if (moved.length === 0) return;
  inTransaction(() => {
    moveRecords(new Map(moved.map(({ trashPath, newPath }) => [trashPath, newPath])), 'the trash has moved');
    for (const { id, newPath } of moved) setTrashPath(id, newPath);
  });
}
