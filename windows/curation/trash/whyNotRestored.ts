import type { TrashEntry } from '../../../common/trash.ts';
import type { LabelKey } from '../../i18n/index.ts';
import { type FileStore, findRootFolder } from '../../state/index.ts';

type Library = Pick<FileStore, 'currentFolders' | 'folderOnlineStatus' | 'filePathIndex'>;

/** Why a file could not return, as far as the window knows. `restored` are the old paths of those that could. */
export function whyNotRestored(
  { originalPath }: Pick<TrashEntry, 'originalPath'>,
  { currentFolders, folderOnlineStatus, filePathIndex }: Library,
  restored: ReadonlySet<string>,
): LabelKey | undefined {
  const root = findRootFolder(originalPath, currentFolders);
  if (root !== null && folderOnlineStatus.get(root) === false) return 'folder.offline';
  return filePathIndex.has(originalPath) || restored.has(originalPath) ? 'trash.placeTaken' : undefined;
}
