import path from 'node:path';
import { statement } from '../connection.ts';

const listed = statement<[filePath: string], { folderPath: string }>(
  'SELECT folderPath FROM files WHERE filePath = ?',
);
const cached = statement<[], { filePath: string; folderPath: string | null }>(
  'SELECT filePath, folderPath FROM cache LEFT JOIN files USING (filePath)',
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

/** The paths of all files that were ever read, by their keys. */
export function getCachedPathsBySyncKey(): Map<string, string> {
  return new Map(
    cached.all().map(({ filePath, folderPath }) => [computeSyncKey(filePath, folderPath), filePath]),
  );
}

/**
 * The last two names of a root's path. A root written with "\" stays whole, as in the keys that the cloud has already.
 */
function folderPrefix(root: string): string {
  return root.split('/').filter(Boolean).slice(-2).join('/') || root;
}
