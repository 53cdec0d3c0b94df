import path from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { extensionOf, mediaKindOf } from '../../common/mediaKinds.ts';
import { lettersOf } from '../../common/paths.ts';
import { sameSourceVersion } from '../../common/sameSourceVersion.ts';
import { getOrganizeDb } from '../store/index.ts';
import { type FoundFiles, insideOf } from './walkFolder.ts';

/** As it was last listed. The codec type is empty when the row is not as a scan of this root writes it. */
type KnownFile = [filePath: string, fileSize: number, mtime: number, codecType: string];

/** What the library lists and no walk has met yet, by folder and by name. */
export type KnownFiles = Map<string, Map<string, KnownFile>>;

export interface FoundFile {
  filePath: string;
  fileName: string;
  fileSize: number;
  mtime: number;
  /** "changed" is another version of a listed file. What is listed wrongly counts as new. */
  standing: 'new' | 'changed' | 'same';
}

/** So many rows are read in one turn of the event loop. */
const LOT = 2000;

// What lies in "/a/" comes between "/a/" and "/a0", since "0" follows "/"; likewise "]" follows "\".
const FILES_WITHIN = `
  SELECT filePath, fileSize, mtime, iif(folderPath = @root AND length(hash) = 64, codecType, '')
  FROM files WHERE filePath > @after AND filePath < @end ORDER BY filePath LIMIT ${LOT}`;

/** Adds what the library lists in a folder and below. */
export async function readKnownFiles(known: KnownFiles, folder: string, root: string): Promise<void> {
  const within = getOrganizeDb()
    .prepare<[{ root: string; after: string; end: string }], KnownFile>(FILES_WITHIN)
    .raw();
  let after = insideOf(folder);
  const end = after.slice(0, -1) + (path.sep === '/' ? '0' : ']');
  for (;;) {
    const files = within.all({ root, after, end });
    for (const file of files) add(known, file);
    const last = files.at(-1);
    if (!last || files.length < LOT) return;
    [after] = last;
    await nextTurn();
  }
}

function add(known: KnownFiles, file: KnownFile): void {
  const folder = path.dirname(file[0]);
  const inFolder = known.get(folder) ?? new Map();
  known.set(folder, inFolder.set(path.basename(file[0]), file));
}

/**
 * Takes what a walk has met out of the known files, and answers what is new or has changed: with `all`, the files that
 * are still the same, too.
 */
export function compare(known: KnownFiles, found: FoundFiles, all: boolean): FoundFile[] {
  const inFolder = known.get(found.folder);
  const inside = insideOf(found.folder);
  for (const name of found.sidecars) inFolder?.delete(name);

  const files: FoundFile[] = [];
  found.names.forEach((fileName, index) => {
    const version = { fileSize: found.sizes[index] ?? 0, mtime: found.mtimes[index] ?? 0 };
    const standing = standingOf(inFolder?.get(fileName), fileName, version);
    if (all || standing !== 'same')
      files.push({ filePath: inside + fileName, fileName, ...version, standing });
    inFolder?.delete(fileName);
  });
  return files;
}

type Version = Pick<FoundFile, 'fileSize' | 'mtime'>;

function standingOf(known: KnownFile | undefined, fileName: string, version: Version): FoundFile['standing'] {
  if (!known) return 'new';
  if (!isSameVersion(known, version)) return 'changed';
  const codecType = mediaKindOf(extensionOf(fileName))?.codecType ?? '';
  // The extension .r3d stands for "R3D" and for "R3D NE".
  return known[3].startsWith(codecType) ? 'same' : 'new';
}

function isSameVersion([, knownSize, knownTime]: KnownFile, { fileSize, mtime }: Version): boolean {
  return sameSourceVersion({ size: fileSize, mtimeMs: mtime }, knownSize, knownTime);
}

/** The files that no walk has met. */
export function missedFiles(known: KnownFiles): string[] {
  return [...known.values()].flatMap((files) => [...files.values()].map(([filePath]) => filePath));
}

/**
 * Pairs new files with those of their folder that no walk has met and whose names differ only in the case of letters or
 * in how accents are written.
 */
export function respelledFiles(known: KnownFiles, folder: string, files: readonly FoundFile[]) {
  const missed = new Map([...(known.get(folder) ?? [])].map(([name, file]) => [lettersOf(name), file]));
  if (missed.size === 0) return [];
  return files.flatMap((file) => {
    const before = file.standing === 'new' ? missed.get(lettersOf(file.fileName)) : undefined;
    return before ? [{ file, oldPath: before[0], isSame: isSameVersion(before, file) }] : [];
  });
}
