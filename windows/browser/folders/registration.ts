import { isFileInFolder } from '../../state/index.ts';

/** A folder that can't be registered, since it is reached through another one. */
export interface BlockedFolder {
  folder: string;
  ancestor: string;
}

/**
 * Tells which of the chosen folders can become root folders: those that lie in no other, chosen or registered. What is
 * registered already, or chosen twice, is in neither list.
 */
export function checkRegistration(
  chosen: readonly string[],
  registered: readonly string[],
): { allowed: string[]; blocked: BlockedFolder[] } {
  const known = new Set(registered.map(withoutEnd));
  const added = new Map<string, string>();
  for (const folder of chosen) {
    const path = withoutEnd(folder);
    if (!known.has(path) && !added.has(path)) added.set(path, folder);
  }

  const innermostFirst = [...registered, ...added.values()]
    // The root of a file system holds everything, cards and other disks included, and so keeps nothing out.
    .filter((folder) => withoutEnd(folder) !== '')
    .toSorted((one, other) => withoutEnd(other).length - withoutEnd(one).length);
  const allowed: string[] = [];
  const blocked: BlockedFolder[] = [];
  for (const [path, folder] of added) {
    const ancestor = innermostFirst.find((other) => isFileInFolder(path, withoutEnd(other)));
    if (ancestor === undefined) allowed.push(folder);
    else blocked.push({ folder, ancestor });
  }
  return { allowed, blocked };
}

const withoutEnd = (folder: string) => folder.replace(/[/\\]+$/, '');
