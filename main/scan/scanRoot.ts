import type { ScanMode } from '../../common/library/scan.ts';
import { broadcastMarks, forgetMissingFiles, forgetRoot, watchForForeignVolume } from '../folders/index.ts';
import { isFormerRoot, updateFolderLastScannedAt } from '../store/index.ts';
import { emitFilesChanged } from './changedFiles.ts';
import { listRoot } from './listRoot.ts';

/**
 * Brings the listing of a root up to date. A full scan lists every file anew; a delta scan those that are new or have
 * changed, and takes out those that are gone. Answers the paths that could not be read or stored, or else those
 * that were not found but may not be forgotten.
 */
export async function scanRoot(root: string, mode: ScanMode): Promise<string[]> {
  const noteForeignVolume = watchForForeignVolume(root);
  const { failed, hasChanges, returned, changed, missing } = await listRoot(root, mode);
  if (isFormerRoot(root)) {
    // Folders that were just being marked then have got their markers since.
    forgetRoot(root);
    return [];
  }
  await noteForeignVolume(hasChanges);
  await broadcastMarks(returned);
  emitFilesChanged(changed);

  // The missing files may lie where the scan could not look.
  if (failed.length > 0) return failed;
  const kept = mode === 'delta' && missing.length > 0 ? await forgetMissingFiles(root, missing) : [];
  if (kept.length === 0) updateFolderLastScannedAt(root);
  return kept;
}
