// A RAW file hides what lies beside it under the same name. Only what the camera has written there goes to the trash with
// it, and comes back with it. Finished pictures and other photos stay, and come into view.
import { lstat, readdir } from 'node:fs/promises';
import path from 'node:path';
import { countBy, mapAsync, sumBy } from 'es-toolkit';
import { extensionOf } from '../../common/library/mediaKinds.ts';
import { findSidecars } from '../../common/library/sidecars.ts';
import type { TrashEntry, TrashInfo } from '../../common/library/trash.ts';
import { getShowJpegSidecars, hideSidecars, showSidecars } from '../scan/index.ts';
import { getAllTrashEntries, getFileFolderPath, getTrashTotalSize, getTrashUnits } from '../store/index.ts';
import { askDisk } from '../volumes/index.ts';
import { isCameraJpegOf } from './cameraJpeg.ts';
import type { SeenFile, TrashPaths } from './records.ts';
import { isOriginUnknown } from './trashFolder.ts';

interface HiddenFile extends SeenFile {
  /** The file that hides it. */
  rawPath: string;
  /** Whether it belongs to that file, and so goes where that goes. */
  belongsToRaw: boolean;
}

/** Finds what these files hide in their folders, and nothing else does. */
export async function findHidden(filePaths: Iterable<string>): Promise<HiddenFile[]> {
  const found: [filePath: string, rawPath: string][] = [];
  for (const [folder, files] of Map.groupBy(filePaths, (filePath) => path.dirname(filePath))) {
    const leaving = new Set(files);
    const names = await askDisk(folder, () => readdir(folder)).catch(() => []);
    const others = names.map((name) => path.join(folder, name)).filter((other) => !leaving.has(other));
    const hiddenByOthers = findSidecars(others, getShowJpegSidecars());
    for (const [filePath, rawPath] of findSidecars([...others, ...files], getShowJpegSidecars())) {
      // What is listed has a card of its own. The next scan would hide it.
      const isHidden = !leaving.has(filePath) && getFileFolderPath(filePath) === null;
      if (isHidden && !hiddenByOthers.has(filePath)) found.push([filePath, rawPath]);
    }
  }
  const hidden = await mapAsync(found, ([filePath, rawPath]) => inspect(filePath, rawPath), {
    concurrency: 8,
  });
  return hidden.filter((file) => file !== null);
}

async function inspect(filePath: string, rawPath: string): Promise<HiddenFile | null> {
  const status = await askDisk(filePath, () => lstat(filePath)).catch(() => null);
  if (!status?.isFile()) return null;
  const isProxy = extensionOf(filePath) === '.mp4';
  const belongsToRaw = isProxy || (await isCameraJpegOf(filePath, rawPath));
  return { filePath, fileSize: status.size, mtime: status.mtimeMs, rawPath, belongsToRaw };
}

/** Shows what is left of the hidden files, now that the files in `gone` have left their folders. */
export async function showLeft(hidden: readonly HiddenFile[], gone: ReadonlySet<string>): Promise<void> {
  const left = hidden.filter(({ filePath }) => !gone.has(filePath));
  await showSidecars(left.filter(({ rawPath }) => gone.has(rawPath)));
  // A file whose move has failed was listed again.
  await hideSidecars(left.map(({ filePath }) => filePath));
}

/** A file that goes to the trash, or comes back, with the RAW file that hides it. */
export type Follower<Photo extends TrashPaths = TrashPaths> = Photo & { rawInTrash: string };

/** Where a hidden file lies when its RAW file has this path, in the trash or not: beside it, under the same name. */
export function besideRaw(rawPath: string, filePath: string): string {
  const { name, ext } = path.parse(filePath);
  const ending = /_proxy$/i.exec(name)?.[0] ?? '';
  return path.join(path.dirname(rawPath), path.parse(rawPath).name + ending + ext);
}

/** Puts each follower behind its RAW file, so that both are moved in one step. */
export function withFollowers<Photo extends TrashPaths>(
  photos: readonly Photo[],
  followers: readonly Follower<Photo>[],
): Photo[] {
  const byRaw = Map.groupBy(followers, ({ rawInTrash }) => rawInTrash);
  return photos.flatMap((photo) => [photo, ...(byRaw.get(photo.trashPath) ?? [])]);
}

/** The hidden files in the trash, or those among them that belong to some of its entries. */
export function followersInTrash(owners?: readonly TrashEntry[]): Follower<TrashEntry>[] {
  const entries = new Map(getAllTrashEntries().map((entry) => [entry.trashPath, entry]));
  const chosen = owners && new Set(owners.map(({ trashPath }) => trashPath));
  return Array.from(findSidecars([...entries.keys()], false)).flatMap(([trashPath, rawInTrash]) => {
    const [entry, raw] = [entries.get(trashPath), entries.get(rawInTrash)];
    if (!entry || !raw || (chosen && (chosen.has(trashPath) || !chosen.has(rawInTrash)))) return [];
    // Restoring can't bring these back, but each can be dragged out.
    if (isOriginUnknown(raw)) return [];
    // Earlier versions could give files of two folders such names.
    const wereBeside = findSidecars([entry.originalPath, raw.originalPath], false).size > 0;
    return wereBeside ? [{ ...entry, rawInTrash }] : [];
  });
}

/** What the trash shows: a card for each photo, as in the library, which counts for what has come with it, too. */
export function getTrashInfo(): TrashInfo {
  const followers = followersInTrash();
  const hidden = new Set(followers.map(({ id }) => id));
  const byRaw = Map.groupBy(followers, ({ rawInTrash }) => rawInTrash);
  const entries = getAllTrashEntries()
    .filter(({ id }) => !hidden.has(id))
    .map((entry) => {
      const along = byRaw.get(entry.trashPath) ?? [];
      const fileSize = entry.fileSize + sumBy(along, (each) => each.fileSize);
      return { ...entry, fileSize, hiddenCount: along.length };
    });
  const counts = countBy(entries, ({ trashUnitId }) => trashUnitId);
  const units = getTrashUnits().map((unit) => ({ ...unit, fileCount: counts[unit.trashUnitId] ?? 0 }));
  return { entries, units, totalSize: getTrashTotalSize() };
}
