import { readdir, rmdir } from 'node:fs/promises';
import path from 'node:path';
import { hasPathPrefix } from '../../common/base/paths.ts';
import { PROXY_ENDING, shotOf } from '../../common/library/sidecars.ts';
import type { TrashEntry } from '../../common/library/trash.ts';
import { ensureFolder } from '../files/index.ts';
import { userDataFolder } from '../userDataFolder.ts';

/** Holds a folder for each unit, with the files that were moved there together. */
export function getTrashDir(): string {
  return path.join(userDataFolder(), 'trash');
}

/** The local time, as in "2024-05-03_091502". Moves of the same second share a unit. */
export function generateTrashUnitId(now = new Date()): string {
  return formatLocalTime(now).replace(' ', '_').replaceAll(':', '');
}

/** As in "2024-05-03 09:15:02", which is the format of the Swedish locale. */
export const formatLocalTime = (time: Date | number) => new Date(time).toLocaleString('sv-SE');

/**
 * Makes a unit's folder, and returns a function that gives each file an unused path in it. No two files get the name of one
 * shot: the second would seem to belong to the first.
 */
export async function openUnit(unitId: string): Promise<(fileName: string) => string> {
  const folder = path.join(getTrashDir(), unitId);
  await ensureFolder(folder);
  const taken = new Set((await readdir(folder)).map(nameOfShot));
  return (fileName) => {
    const { name, ext } = path.parse(fileName);
    let free = fileName;
    for (let number = 1; taken.has(nameOfShot(free)); number++) free = `${name}_${number}${ext}`;
    taken.add(nameOfShot(free));
    return path.join(folder, free);
  };
}

/** What a RAW file and the files that it hides have in common. */
export const nameOfShot = (filePath: string) => shotOf(filePath.replace(PROXY_ENDING, ''));

/** Whatever the database says: only what lies in there may be deleted. */
export function isInTrash(filePath: string): boolean {
  const resolved = path.resolve(filePath);
  return resolved !== getTrashDir() && hasPathPrefix(resolved, getTrashDir());
}

/** Whether nobody knows where a photo in the trash has come from. Its place there then stands for that. */
export const isOriginUnknown = ({ originalFolderPath, trashUnitId }: TrashEntry) =>
  path.basename(originalFolderPath) === trashUnitId;

/** Removes the folders of units that hold nothing any more. */
export async function cleanupEmptyUnits(): Promise<void> {
  const units = await readdir(getTrashDir(), { withFileTypes: true }).catch(() => []);
  // `rmdir` refuses a folder with files in it.
  for (const unit of units.filter((entry) => entry.isDirectory()))
    await rmdir(path.join(getTrashDir(), unit.name)).catch(() => {});
}
