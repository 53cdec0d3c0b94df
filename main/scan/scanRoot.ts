import type { ScanMode } from '../../common/library/scan.ts';
import { forgetMissingFiles, forgetRoot, tellOfMarks, watchForGuests } from '../folders/index.ts';
import { isFormerRoot, updateFolderLastScannedAt } from '../store/index.ts';
import { tellOfChangedFiles } from './changedFiles.ts';
import { listRoot } from './listRoot.ts';

/**
 * Brings the listing of a root up to date. A full scan lists every file anew; a delta scan those that are new or have
 * changed, and takes out those that are gone. Answers the paths that could not be read or stored.
 */
export async function scanRoot(root: string, mode: ScanMode): Promise<string[]> {
  const noteGuests = watchForGuests(root);
  const { failed, hasNews, returned, changed, missed } = await listRoot(root, mode);
  if (isFormerRoot(root)) {
    // Folders that were just being marked then have got their markers since.
    forgetRoot(root);
    return [];
  }
  await noteGuests(hasNews);
  await tellOfMarks(returned);
  tellOfChangedFiles(changed);

  // The missed files may lie where the scan could not look.
  if (failed.length > 0) return failed;
  const isComplete = mode === 'full' || missed.length === 0 || (await forgetMissingFiles(root, missed));
  if (isComplete) updateFolderLastScannedAt(root);
  return [];
}
