import path from 'node:path';
import { statement } from '../connection.ts';

const listed = statement<[filePath: string], { folderPath: string }>(
  'SELECT folderPath FROM files WHERE filePath = ?',
);

/**
 * The key by which the cloud knows a file on every machine: the end of its root folder's path, then its path below
 * that root. The root is the one that the file is listed under, if none is given.
 */
export function computeSyncKey(
  filePath: string,
  root: string | null = listed.get(filePath)?.folderPath ?? null,
): string {
  const fileName = path.basename(filePath);
  if (!root) return fileName;
  const isBelow = filePath.startsWith(`${root}/`) || filePath.startsWith(`${root}\\`);
  return `${folderPrefix(root)}/${isBelow ? filePath.slice(root.length + 1) : fileName}`;
}

/** Keys are stored in the cloud, so a root written with "\" has to stay whole. */
function folderPrefix(root: string): string {
  return root.split('/').filter(Boolean).slice(-2).join('/') || root;
}
