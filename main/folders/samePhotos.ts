import { lstat, readdir } from 'node:fs/promises';
import path from 'node:path';
import { hasErrorCode } from '../../common/base/errors.ts';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { foldName } from '../../common/base/paths.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { getFileIndexEntry, type SeenFile } from '../store/index.ts';
import { askDisk, isOnlyInCloud } from '../volumes/index.ts';
import { readShot } from './captureTime.ts';

/** How many files are looked at together. */
const CONCURRENCY = 8;

/**
 * Finds out which of the photos that were listed in a folder are there, and whether they are so many that it must be
 * the same folder (`isWhole`). File times prove nothing when they differ, since the folder may have come back from a
 * backup. Nor does a single file of the same name and size: cameras use names again, and some write files of one size
 * only. Several such files are a proof, unless it is known that another folder has come to the path. Then
 * `maySizesTell` is false.
 */
export async function findSamePhotos(
  folder: string,
  listed: readonly SeenFile[],
  maySizesTell = true,
): Promise<{ same: ReadonlySet<string>; isWhole: boolean }> {
  const same = new Set<string>();
  const alike: number[] = [];
  // On a share, asking for thousands of files that are not there would take long.
  const names = await askDisk(folder, () => readdir(folder)).then(namesBySpelling, () => null);
  const present = listed.flatMap((file) => {
    const listedName = path.basename(file.filePath);
    const name = names ? (names.get(listedName) ?? names.get(foldName(listedName))) : listedName;
    return name === undefined ? [] : [{ file, foundPath: path.join(folder, name) }];
  });
  await forEachConcurrent(CONCURRENCY, present, async ({ file, foundPath }) => {
    const likeness = await compare(file, foundPath);
    if (likeness === 'same') same.add(file.filePath);
    if (likeness === 'alike') alike.push(file.fileSize);
  });
  const found = same.size + (maySizesTell && new Set(alike).size > 1 ? alike.length : 0);
  return { same, isWhole: found * 2 > listed.length };
}

/** The names in a folder, by their exact and by their folded spelling. A backup may write accents differently. */
const namesBySpelling = (names: readonly string[]) =>
  new Map([
    ...names.map((name) => [foldName(name), name] as const),
    ...names.map((name) => [name, name] as const),
  ]);

/** "alike" is a file of the same size of which nothing more can be told. */
async function compare(
  { filePath, fileSize, mtime }: SeenFile,
  foundPath: string,
): Promise<'same' | 'alike' | 'another'> {
  try {
    const found = await askDisk(foundPath, () => lstat(foundPath));
    if (sameSourceVersion(found, fileSize, mtime)) return 'same';
    const before = getFileIndexEntry(filePath)?.creationTime;
    const taken = before && !isOnlyInCloud(found) && (await readShot(foundPath))?.taken;
    if (taken) return before.startsWith(taken) ? 'same' : 'another';
    return found.size === fileSize ? 'alike' : 'another';
  } catch (error) {
    // A disk that fails proves nothing.
    return hasErrorCode(error, 'ENOENT') ? 'another' : 'same';
  }
}
