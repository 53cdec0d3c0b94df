import path from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { foldName, hasPathPrefix } from '../../common/base/paths.ts';
import type { FileEntry } from '../../common/library/mediaFile.ts';
import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import { isSameVersion } from '../../common/library/sameSourceVersion.ts';
import { type KnownFile, readFilesInside } from '../store/index.ts';
import { withTrailingSeparator } from '../withTrailingSeparator.ts';
import type { FoundFiles } from './walkFolder.ts';

/** The stored files that the walk has not found yet, by folder and by name. */
export type KnownFiles = Map<string, Map<string, KnownFile>>;

type Version = Pick<FileEntry, 'fileSize' | 'mtime'>;

export interface FoundFile extends Version {
  filePath: string;
  fileName: string;
  /** "changed" is another version of a listed file. A file that must be listed anew for other reasons counts as new. */
  state: 'new' | 'changed' | 'same';
}

/** Reads anew what the library lists in a folder and below. */
export async function readKnownFiles(known: KnownFiles, folder: string, root: string): Promise<void> {
  for (const inside of known.keys()) if (hasPathPrefix(inside, folder)) known.delete(inside);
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
 * Removes the found files from `known`, and returns those that are new or changed; with `all`, the unchanged ones
 * too.
 */
export function compareWithKnown(known: KnownFiles, found: FoundFiles, all: boolean): FoundFile[] {
  const inFolder = known.get(found.folder);
  const inside = withTrailingSeparator(found.folder);

  const files: FoundFile[] = [];
  found.names.forEach((fileName, index) => {
    const version = { fileSize: found.sizes[index] ?? 0, mtime: found.mtimes[index] ?? 0 };
    const state = stateOf(inFolder?.get(fileName), fileName, version);
    if (all || state !== 'same') files.push({ filePath: inside + fileName, fileName, ...version, state });
    inFolder?.delete(fileName);
  });
  return files;
}

function stateOf(known: KnownFile | undefined, fileName: string, version: Version): FoundFile['state'] {
  if (!known) return 'new';
  if (!isSameVersion(known, version)) return 'changed';
  const codecType = mediaKindOf(extensionOf(fileName))?.codecType ?? '';
  // The extension .r3d stands for "R3D" and for "R3D NE".
  return known.codecType.startsWith(codecType) ? 'same' : 'new';
}

/** The stored files that the walk did not find. */
export function missingFiles(known: KnownFiles): string[] {
  return [...known.values()].flatMap((files) => Array.from(files.values(), ({ filePath }) => filePath));
}

/** The missing files of one folder by their folded names: they may still be there under another spelling. */
export function missingByFoldedName(known: KnownFiles, folder: string): Map<string, KnownFile> {
  return new Map(Array.from(known.get(folder) ?? [], ([name, file]) => [foldName(name), file]));
}
