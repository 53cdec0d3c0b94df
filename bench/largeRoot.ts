import { rmSync } from 'node:fs';
import { batchSetRating, closeLibrary, getFilePathsOfRoot, openLibrary } from '../main/store/index.ts';
import { libraryRoot, makeLibrary } from './library.ts';

/** Answers with what some work results in on a library with one root of 50,000 files, all of them rated. */
export async function withLargeRoot<Result>(
  work: (root: string) => Result | Promise<Result>,
): Promise<Result> {
  const userData = makeLibrary(50_000);
  openLibrary();
  batchSetRating(getFilePathsOfRoot(libraryRoot), 3);
  try {
    return await work(libraryRoot);
  } finally {
    closeLibrary();
    rmSync(userData, { recursive: true });
  }
}
