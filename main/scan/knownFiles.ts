import path from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { lettersOf } from '../../common/base/paths.ts';
import type { FileEntry } from '../../common/library/mediaFile.ts';
import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { insideOf } from '../insideOf.ts';
import { type KnownFile, readFilesInside } from '../store/index.ts';
import type { FoundFiles } from './walkFolder.ts';

/** What the library lists and no walk has met yet, by folder and by name. */
export type KnownFiles = Map<string, Map<string, KnownFile>>;

type Version = Pick<FileEntry, 'fileSize' | 'mtime'>;

export interface FoundFile extends Version {
  filePath: string;
  fileName: string;
  /** "changed" is another version of a listed file. What is listed wrongly counts as new. */
  standing: 'new' | 'changed' | 'same';
}

/** Reads anew what the library lists in a folder and below. */
export async function readKnownFiles(known: KnownFiles, folder: string, root: string): Promise<void> {
  known.delete(folder);
  for (const files of readFilesInside(folder, root)) {
    for (const file of files) add(known, file);
    await nextTurn();
  }
}

function add(known: KnownFiles, file: KnownFile): void {
  const folder = path.dirname(file.filePath);
  const inFolder = known.get(folder) ?? new Map();
  known.set(folder, inFolder.set(path.basename(file.filePath), file));
}

/**
 * Takes what a walk has met out of the known files, and answers what is new or has changed: with `all`, the files that
 * are still the same, too.
 */
export function meetFiles(known: KnownFiles, found: FoundFiles, all: boolean): FoundFile[] {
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

function standingOf(known: KnownFile | undefined, fileName: string, version: Version): FoundFile['standing'] {
  if (!known) return 'new';
  if (!isSameVersion(known, version)) return 'changed';
  const codecType = mediaKindOf(extensionOf(fileName))?.codecType ?? '';
  // The extension .r3d stands for "R3D" and for "R3D NE".
  return known.codecType.startsWith(codecType) ? 'same' : 'new';
}

export function isSameVersion(known: Version, { fileSize, mtime }: Version): boolean {
  return sameSourceVersion({ size: fileSize, mtimeMs: mtime }, known.fileSize, known.mtime);
}

/** The files that no walk has met. */
export function missedFiles(known: KnownFiles): string[] {
  return [...known.values()].flatMap((files) => Array.from(files.values(), ({ filePath }) => filePath));
}

/** The same for one folder, by the letters of their names: the files may be there by another spelling. */
export function missedByLetters(known: KnownFiles, folder: string): Map<string, KnownFile> {
  return new Map(Array.from(known.get(folder) ?? [], ([name, file]) => [lettersOf(name), file]));
}
