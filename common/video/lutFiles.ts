// LUTs on disk, for the main process and the player. Pages can't use this file: it needs Node.
import type { Dirent } from 'node:fs';
import { readdir, readFile, realpath, stat } from 'node:fs/promises';
import path from 'node:path';
import type { LutEntry } from './lutEntry.ts';

const LUT_EXTENSIONS = new Set(['.cube']);
/** Holds a table of 129 points. The largest in common use have 65. */
const MAX_LUT_BYTES = 64 * 2 ** 20;

const isLutName = (name: string) => LUT_EXTENSIONS.has(path.extname(name).toLowerCase());

/** The LUTs of one folder after another. A folder that is missing or can't be read adds nothing. */
export async function scanLutFolders(folders: readonly string[]): Promise<LutEntry[]> {
  return (await Promise.all(folders.map(scanLutFolder))).flat();
}

/** Follows links, but enters no folder twice: they may lead in a circle. */
async function scanLutFolder(baseDir: string): Promise<LutEntry[]> {
  const luts: LutEntry[] = [];
  const visited = new Set<string>();

  async function walk(folder: string, labels: readonly string[]): Promise<void> {
    const identity = await realpath(folder).catch(() => null);
    if (!identity || visited.has(identity)) return;
    visited.add(identity);
    const label = labels.join('/') || path.basename(baseDir);
    for (const entry of await readdir(folder, { withFileTypes: true }).catch(() => [])) {
      const entryPath = path.join(folder, entry.name);
      const kind = await followLink(entry, entryPath);
      if (kind?.isDirectory()) await walk(entryPath, [...labels, entry.name]);
      else if (kind?.isFile() && isLutName(entry.name))
        luts.push({ name: path.parse(entry.name).name, path: entryPath, folder: label });
    }
  }
  await walk(baseDir, []);
  return luts;
}

const followLink = (entry: Dirent, entryPath: string) =>
  entry.isSymbolicLink() ? stat(entryPath).catch(() => null) : entry;

/** Null for what can't be read, and for what is no LUT by its name or its size. */
export async function readLutFile(lutPath: string): Promise<string | null> {
  try {
    const found = await stat(lutPath);
    const isLut = isLutName(lutPath) && found.isFile() && found.size <= MAX_LUT_BYTES;
    return isLut ? await readFile(lutPath, 'utf8') : null;
  } catch {
    return null;
  }
}
