import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { findRootFolder } from '../../state/index.ts';

/** A folder that holds pictures or clips, itself or further down. A file belongs to its innermost root folder. */
export interface Folder {
  path: string;
  /** How many files the folder holds, at any depth. */
  total: number;
  /** How many of these files pass the filters. */
  filtered: number;
  /** How many of these files can be reached. */
  online: number;
  /** By name. */
  subfolders: Folder[];
}

interface Count {
  files: number;
  online: number;
}

/** The files of each directory, by its path with the separator at its end. */
export type FileCounts = ReadonlyMap<string, Count>;

/**
 * Counts the files of each directory. The tree is then made from the directories, which are far fewer than the files.
 */
export function countFiles(files: readonly FileEntry[]): FileCounts {
  const counts = new Map<string, Count>();
  for (const { filePath, isOffline } of files) {
    const directory = filePath.slice(0, Math.max(filePath.lastIndexOf('/'), filePath.lastIndexOf('\\')) + 1);
    const count = counts.get(directory) ?? { files: 0, online: 0 };
    count.files++;
    if (!isOffline) count.online++;
    counts.set(directory, count);
  }
  return counts;
}

/** The root folders in the user's order, each with all folders in it. */
export function folderTree(roots: readonly string[], all: FileCounts, passing: FileCounts): Folder[] {
  const folders = new Map<string, Folder>();
  const folderAt = (path: string, parent?: Folder) => {
    const known = folders.get(path);
    if (known) return known;
    const folder = { path, total: 0, filtered: 0, online: 0, subfolders: [] };
    folders.set(path, folder);
    parent?.subfolders.push(folder);
    return folder;
  };

  for (const [directory, { files, online }] of all) {
    const root = findRootFolder(directory, roots);
    if (root === null) continue;
    let parent: Folder | undefined;
    for (const path of [root, ...subfoldersDownTo(directory, root)]) {
      const folder = folderAt(path, parent);
      folder.total += files;
      folder.online += online;
      folder.filtered += passing.get(directory)?.files ?? 0;
      parent = folder;
    }
  }
  for (const { subfolders } of folders.values()) subfolders.sort(byPath);
  return roots.map((root) => folderAt(root));
}

/** The folders between a root folder and a directory in it, from the outermost to the directory itself. */
function subfoldersDownTo(directory: string, root: string): string[] {
  const names = directory.slice(root.length).matchAll(/[^/\\]+/g);
  return Array.from(names, ({ index, 0: name }) => directory.slice(0, root.length + index + name.length));
}

const byPath = (one: Folder, other: Folder) => (one.path < other.path ? -1 : 1);
