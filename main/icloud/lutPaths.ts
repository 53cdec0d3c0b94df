// In the cloud a LUT goes by the name of its LUT folder and its path in there, wherever a machine keeps that folder.
import { existsSync } from 'node:fs';
import path from 'node:path';
import { withTrailingSeparator } from '../withTrailingSeparator.ts';

/** Null for a LUT outside the folders. */
export function toRelativeLutPath(lutPath: string, lutFolders: readonly string[]): string | null {
  const folder = lutFolders.map(withTrailingSeparator).find((each) => lutPath.startsWith(each));
  return folder ? `${path.basename(folder)}/${lutPath.slice(folder.length).replaceAll(path.sep, '/')}` : null;
}

/** Null when no folder holds such a file. The text comes from outside, and may not lead out of the folder. */
export function resolveRelativeLutPath(relativePath: string, lutFolders: readonly string[]): string | null {
  const [folderName, ...rest] = relativePath.split('/');
  for (const folder of lutFolders.filter((each) => path.basename(each) === folderName)) {
    const lutPath = path.resolve(folder, ...rest);
    if (lutPath.startsWith(withTrailingSeparator(folder)) && existsSync(lutPath)) return lutPath;
  }
  return null;
}
