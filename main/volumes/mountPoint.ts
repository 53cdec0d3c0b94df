import path from 'node:path';
import { volumeSystem } from './system.ts';

/** The root of a network share, such as \\nas\media, when a Windows path lies on one. */
export function getWindowsUNCShare(folderPath: string): string | null {
  return /^\\\\[^\\]+\\[^\\]+/.exec(folderPath.replaceAll('/', '\\'))?.[0] ?? null;
}

/** By the path, not by the platform: folders that stand for a Mac's volumes may lie on a Windows disk. */
const pathRulesOf = (absolutePath: string) => (absolutePath.startsWith('/') ? path.posix : path.win32);

/** Where the volume of a path is mounted, or was when the path was last seen: derived from the path alone. */
export function getMountPoint(folderPath: string, platform = volumeSystem().platform): string {
  if (platform === 'win32') {
    const share = getWindowsUNCShare(folderPath);
    return share ? `${share}\\` : (/^[a-z]:[\\/]/i.exec(folderPath)?.[0] ?? folderPath);
  }
  const { volumesFolder } = volumeSystem();
  const { sep } = pathRulesOf(volumesFolder);
  const volumes = volumesFolder + sep;
  if (!folderPath.startsWith(volumes)) return '/';
  return volumes + folderPath.slice(volumes.length).split(sep, 1).join();
}

/** The path of a folder after its volume was mounted elsewhere. Whether it exists there is for the caller to test. */
export function remountedPath(
  folderPath: string,
  newMountPoint: string,
  platform = volumeSystem().platform,
): string {
  const { join } = pathRulesOf(newMountPoint);
  return join(newMountPoint, folderPath.slice(getMountPoint(folderPath, platform).length));
}
