import type { Dirent } from 'node:fs';
import { readdir } from 'node:fs/promises';
import path from 'node:path';
import { messageOf } from '../../common/base/errors.ts';
import { extensionOf } from '../../common/library/mediaKinds.ts';
import { isPackage } from '../../common/library/packages.ts';
import { isSystemFolder } from '../../common/library/systemFolders.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';

/** The files directly in a folder. Fails when it can't be listed. */
export async function listSourceFiles(folder: string, extensions: readonly string[]): Promise<string[]> {
  const entries = await visibleEntries(folder);
  return entries.filter(isFileWith(extensions)).map(({ name }) => path.join(folder, name));
}

/** The files of a card at any depth. Folders that are left out are told: people wipe their card after an import. */
export async function enumerateSourceFiles(
  sourceFolder: string,
  extensions: readonly string[],
  signal?: AbortSignal,
): Promise<{ filePaths: string[]; errors: string[] }> {
  const { packageLeftOut } = getCurrentMainMessages().import;
  const isWanted = isFileWith(extensions);
  const filePaths: string[] = [];
  const errors: string[] = [];
  const walk = async (folder: string) => {
    const entries = await visibleEntries(folder).catch((error) => {
      errors.push(`scan failed: ${folder}: ${messageOf(error)}`);
      return [];
    });
    for (const entry of entries) {
      if (signal?.aborted) return;
      if (entry.isDirectory()) {
        const inside = path.join(folder, entry.name);
        if (isPackage(entry.name)) errors.push(packageLeftOut({ folder: inside }));
        else await walk(inside);
      } else if (isWanted(entry)) filePaths.push(path.join(folder, entry.name));
    }
  };
  await walk(sourceFolder);
  return { filePaths, errors };
}

async function visibleEntries(folder: string): Promise<Dirent[]> {
  const entries = await readdir(folder, { withFileTypes: true });
  return entries.filter(({ name }) => !name.startsWith('.') && !isSystemFolder(name));
}

function isFileWith(extensions: readonly string[]): (entry: Dirent) => boolean {
  const wanted = new Set(extensions.map((extension) => extension.toLowerCase()));
  return (entry) => entry.isFile() && wanted.has(extensionOf(entry.name));
}
