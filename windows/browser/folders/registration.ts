import { foldName } from '../../../common/base/paths.ts';
import { isKeptByPrograms } from '../../../common/library/systemFolders.ts';
import { isFileInFolder } from '../../state/index.ts';

/** A folder that can't be registered, since it is reached through another one. */
export interface BlockedFolder {
  folder: string;
  ancestor: string;
}

/**
 * Decides which of the chosen folders can become root folders: those that lie in no other, chosen or registered. What is
 * registered already, or chosen twice, is in neither list.
 */
export function checkFolderRegistrationCandidates(
  chosen: readonly string[],
  registered: readonly string[],
): { allowedFolders: string[]; blockedFolders: BlockedFolder[] } {
  const known = new Set(registered.map(comparable));
  const added = new Map<string, string>();
  for (const folder of chosen) {
    const path = comparable(folder);
    if (!known.has(path) && !added.has(path)) added.set(path, folder);
  }

  const innermostFirst = [...registered, ...added.values()]
    // The root of a file system holds everything, cards and other disks included, and so keeps nothing out.
    .filter((folder) => comparable(folder) !== '')
    .toSorted((one, other) => comparable(other).length - comparable(one).length);
  const allowedFolders: string[] = [];
  const blockedFolders: BlockedFolder[] = [];
  for (const [path, folder] of added) {
    // What a scan passes over below its root can only be added by itself.
    const ancestor = innermostFirst.find(
      (other) => isFileInFolder(path, comparable(other)) && !isKeptByPrograms(folder, other),
    );
    if (ancestor === undefined) allowedFolders.push(folder);
    else blockedFolders.push({ folder, ancestor });
  }
  return { allowedFolders, blockedFolders };
}

/** Without the separator at the end. Windows, whose paths begin with a drive or a share, ignores letter case. */
function comparable(folder: string): string {
  const path = folder.replace(/[/\\]+$/, '');
  return /^([a-z]:|\\\\)/i.test(path) ? foldName(path) : path;
}
