import { statSync } from 'node:fs';
import type { PersistedFolder } from '../../common/folders.ts';
import { deleteDerivedFiles, getFilePathsOfRoot, getPersistedFolders, purgeFiles } from '../store/index.ts';
import { pathExists, readVolumes } from '../volumes/index.ts';
import { hasHadGuests } from './guests.ts';
import { followMovedFolders } from './movedFolders.ts';
import { type HeldRoot, holdRoot, isOnItsVolume, liesOnVolumeOf } from './rootProof.ts';

/** How many files are looked for at a time. Between two lots, the root has to be there still. */
const LOT = 256;
/** A disk that sleeps takes its time to answer. */
const PROBE_LIMIT_MS = 15_000;

/**
 * Forgets the files that are gone from the disk, and answers their paths. Those of a folder that was only moved are
 * not gone, so such folders are followed first. Each root is held from the first look to
 * the last, its volume is identified before and after its files are looked for, and those that are missing are
 * looked for once more as they are deleted. One doubt spares the whole root.
 */
export async function purgeMissingFiles(): Promise<string[]> {
  await followMovedFolders();
  const folders = getPersistedFolders();
  const held = (await Promise.all(folders.map(holdRoot))).filter((root) => root !== null);
  try {
    const { files, identified, proven } = await purgeRoots(held);
    warnOfSpared(folders, identified, proven);
    setImmediate(() => void deleteDerivedFiles(files));
    return files.map(({ filePath }) => filePath);
  } finally {
    await Promise.all(held.map((root) => root.release()));
  }
}

async function purgeRoots(held: readonly HeldRoot[]) {
  const before = await readVolumes();
  const identified = held.filter(({ folder }) => !hasHadGuests(folder) && isOnItsVolume(folder, before));
  const candidates: { root: HeldRoot; missing: string[] }[] = [];
  for (const root of identified) {
    const missing = await findMissing(root);
    if (missing) candidates.push({ root, missing });
  }

  const after = await readVolumes();
  const proven: HeldRoot[] = [];
  const files = purgeFiles(
    candidates.map(({ root, missing }) => ({
      filePaths: missing,
      areGone() {
        const isProven = isOnItsVolume(root.folder, after) && missing.every(isGone) && root.isThere();
        if (isProven) proven.push(root);
        return isProven;
      },
    })),
  );
  return { files, identified, proven };
}

function warnOfSpared(folders: PersistedFolder[], identified: HeldRoot[], proven: HeldRoot[]): void {
  const offlineOrUnknown = folders.filter((folder) => !identified.some((root) => root.folder === folder));
  const changedOrUnreadable = identified.filter((root) => !proven.includes(root)).map(({ folder }) => folder);
  if (offlineOrUnknown.length + changedOrUnreadable.length === 0) return;
  const pathsOf = (spared: PersistedFolder[]) => spared.map(({ folderPath }) => folderPath);
  console.warn('[purge-missing-files] skipped unverified roots', {
    offlineOrUnknown: pathsOf(offlineOrUnknown),
    changedOrUnreadable: pathsOf(changedOrUnreadable),
  });
}

/** Null when something about the root or one of its files is in doubt. */
async function findMissing(root: HeldRoot): Promise<string[] | null> {
  const { folderPath } = root.folder;
  const filePaths = getFilePathsOfRoot(folderPath);
  const missing: string[] = [];
  for (let start = 0; start < filePaths.length; start += LOT) {
    const lot = filePaths.slice(start, start + LOT);
    if (!lot.every((filePath) => liesOnVolumeOf(folderPath, filePath))) return null;
    const found = await Promise.all(lot.map((filePath) => pathExists(filePath, PROBE_LIMIT_MS)));
    if (found.includes(undefined) || !root.isThere()) return null;
    missing.push(...lot.filter((_, index) => found[index] === false));
  }
  return missing;
}

/** Answers at once, as it is asked inside the transaction. */
function isGone(filePath: string): boolean {
  try {
    return statSync(filePath, { throwIfNoEntry: false }) === undefined;
  } catch (error) {
    return error instanceof Error && 'code' in error && error.code === 'ENOTDIR';
  }
}
