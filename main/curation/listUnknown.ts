import type { Dirent } from 'node:fs';
import { lstat, readdir } from 'node:fs/promises';
import path from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { chunk, partition } from 'es-toolkit';
import { foldName } from '../../common/base/paths.ts';
import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { findSidecars } from '../../common/library/sidecars.ts';
import { broadcastRemovedFiles } from '../folders/index.ts';
import {
  deleteTrashEntriesByIds,
  findFilesOfSizes,
  getAllTrashEntries,
  inTransaction,
  rootOf,
  type SeenFile,
} from '../store/index.ts';
import { pathExists } from '../volumes/index.ts';
import { filesOnOwnDisks } from './reachableFiles.ts';
import { listInTrash, recordTrashed } from './records.ts';
import { readJournal } from './settle.ts';
import { besideRaw } from './sidecars.ts';
import { getTrashDir, isOriginUnknown, nameOfShot } from './trashFolder.ts';

/** How many shots are recorded in one turn of the event loop. */
const BATCH_SIZE = 256;

/**
 * Lists photos that lie in the trash unknown to the library: it was begun anew, or replaced by a copy from before they went
 * there. Such a copy still has them in their folders, and from there they get their marks back.
 */
export async function listUnknown(): Promise<void> {
  const entries = new Map(getAllTrashEntries().map((entry) => [foldName(entry.trashPath), entry]));
  const underWay = new Set(readJournal().map(({ trashPath }) => foldName(trashPath)));
  const paths = (await photosInTrash()).filter((trashPath) => {
    const entry = entries.get(foldName(trashPath));
    return !underWay.has(foldName(trashPath)) && (!entry || isOriginUnknown(entry));
  });
  if (paths.length === 0) return;

  const unknown = await Promise.all(
    paths.map(async (filePath) => {
      const { size: fileSize, mtimeMs: mtime } = await lstat(filePath);
      return { filePath, fileSize, mtime };
    }),
  );
  const origins = await findOrigins(unknown);
  const news = unknown.filter(({ filePath }) => origins.has(filePath) || !entries.has(foldName(filePath)));
  for (const [unit, photos] of Map.groupBy(news, ({ filePath }) => path.basename(path.dirname(filePath)))) {
    // The origin of a hidden file is found only together with that of its RAW file, so both are recorded at once.
    const shots = Map.groupBy(photos, ({ filePath }) => nameOfShot(filePath));
    for (const batch of chunk([...shots.values()], BATCH_SIZE)) {
      record(batch.flat(), timeOfUnit(unit));
      await nextTurn();
    }
  }
  broadcastRemovedFiles([...origins.values()]);

  function record(photos: readonly SeenFile[], deletedAt: number): void {
    const versions = photos.map(({ filePath: trashPath, fileSize: size, mtime: mtimeMs }) => {
      const originalPath = origins.get(trashPath) ?? trashPath;
      return [
        { originalPath, trashPath },
        { size, mtimeMs },
      ] as const;
    });
    const [known, others] = partition(versions, ([{ trashPath }]) => origins.has(trashPath));
    inTransaction(() => {
      deleteTrashEntriesByIds(known.flatMap(([{ trashPath }]) => entries.get(foldName(trashPath))?.id ?? []));
      recordTrashed(new Map(known), deletedAt);
      for (const [paths, version] of others) listInTrash(paths, version, deletedAt);
    });
  }
}

async function photosInTrash(): Promise<string[]> {
  const read = (folder: string): Promise<Dirent[]> =>
    readdir(folder, { withFileTypes: true }).catch(() => []);
  const units = (await read(getTrashDir())).filter((unit) => unit.isDirectory());
  const files = await Promise.all(units.map(({ name }) => read(path.join(getTrashDir(), name))));
  return files
    .flat()
    .filter((file) => file.isFile() && !file.name.startsWith('.') && mediaKindOf(extensionOf(file.name)))
    .map(({ parentPath, name }) => path.join(parentPath, name));
}

/** Finds where photos in the trash have come from: the library still lists them there, and they are surely gone. */
async function findOrigins(photos: readonly SeenFile[]): Promise<Map<string, string>> {
  const sizes = photos.map(({ fileSize }) => fileSize);
  const listed = Map.groupBy(findFilesOfSizes(sizes), ({ filePath }) => foldName(path.basename(filePath)));
  const lookalikes = photos.map(({ filePath: trashPath, fileSize: size, mtime: mtimeMs }) => {
    const files = namesBefore(trashPath).flatMap((name) => listed.get(name) ?? []);
    const same = files.filter((file) => sameSourceVersion({ size, mtimeMs }, file.fileSize, file.mtime));
    return { trashPath, filePaths: same.map(({ filePath }) => filePath).filter(rootOf) };
  });
  const reached = await filesOnOwnDisks(lookalikes.flatMap(({ filePaths }) => filePaths));

  const origins = new Map<string, string>();
  for (const { trashPath, filePaths } of lookalikes)
    for (const filePath of filePaths)
      if (!origins.has(trashPath) && reached.has(filePath) && (await pathExists(filePath)) === false) {
        origins.set(trashPath, filePath);
        reached.delete(filePath);
      }
  // What a RAW file has hidden is not listed. It lay beside that file.
  const trashPaths = photos.map(({ filePath }) => filePath);
  for (const [trashPath, rawInTrash] of findSidecars(trashPaths, false)) {
    const rawPath = origins.get(rawInTrash);
    const filePath = rawPath && besideRaw(rawPath, trashPath);
    if (filePath && !origins.has(trashPath) && (await pathExists(filePath)) === false)
      origins.set(trashPath, filePath);
  }
  return origins;
}

/** The names that a photo can have had before it came to the trash, where a number is added to a name that is taken. */
function namesBefore(trashPath: string): string[] {
  const { name, ext } = path.parse(foldName(trashPath));
  return [name + ext, name.replace(/_\d+$/, '') + ext];
}

/** The time for which `generateTrashUnitId` has named a unit. */
function timeOfUnit(unitId: string): number {
  const time = Date.parse(unitId.replace(/_(\d\d)(\d\d)(\d\d)$/, 'T$1:$2:$3'));
  return Number.isNaN(time) ? Date.now() : time;
}
