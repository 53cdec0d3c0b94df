import { statSync } from 'node:fs';
import path from 'node:path';
import type { Outcome } from '../../common/base/outcome.ts';
import { hasPathPrefix } from '../../common/base/paths.ts';
import { getPersistedFolders } from '../store/index.ts';

/** The registered folders, as the library has them: never as a window names them. */
export const persistedScanFolders = (): string[] =>
  getPersistedFolders().flatMap(({ folderPath }) => folderPath || []);

const refuse = (error: string): Outcome => ({ ok: false, error });

/** A folder that is still to be made counts as lying where its nearest parent lies. */
export function validateSameVolume(source: string, dest: string): Outcome {
  if (!source || !dest) return refuse('Source and destination are required');
  const sourceDevice = existingAncestorDev(path.resolve(source));
  const destDevice = existingAncestorDev(path.resolve(dest));
  if (sourceDevice === null) return refuse(`Source path is unreachable: ${source}`);
  if (destDevice === null) return refuse(`Destination path is unreachable: ${dest}`);
  if (sourceDevice === destDevice) return { ok: true };
  return refuse(
    'Source and destination are on different volumes. Drive integrate must stay within the same drive.',
  );
}

function existingAncestorDev(folder: string): bigint | null {
  try {
    return statSync(folder, { bigint: true }).dev;
  } catch {
    const parent = path.dirname(folder);
    return parent === folder ? null : existingAncestorDev(parent);
  }
}

export function validateRegisteredDest(dest: string, registeredRoots = persistedScanFolders()): Outcome {
  if (!dest) return refuse('Destination is required');
  if (registeredRoots.length === 0)
    return refuse('No Kivo library folder is registered. Add a folder first.');
  const folder = path.resolve(dest);
  if (!registeredRoots.some((root) => hasPathPrefix(folder, path.resolve(root))))
    return refuse(`Destination must be inside a Kivo-registered folder: ${registeredRoots.join(', ')}`);
  if (!/[/\\]\d{4}[/\\]\d{2}$/.test(folder)) return { ok: true };
  return refuse(
    'Destination looks like a yyyy/mm folder. Pick its parent (or a higher level) — yyyy/mm is created automatically.',
  );
}
