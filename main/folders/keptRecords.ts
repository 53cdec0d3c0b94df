import { moveKeptRecords } from '../store/index.ts';
import { watchFileLuts } from './tellOfMarks.ts';

/** Brings to a folder's new place what is kept for files that are gone, in case they come back. */
export function bringKeptRecords(oldPath: string, newPath: string): void {
  const tellOfFileLuts = watchFileLuts();
  moveKeptRecords(oldPath, newPath);
  tellOfFileLuts();
}
