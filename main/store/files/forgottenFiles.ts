import { inTransaction, statement } from '../connection.ts';
import { deleteGpxAssignments } from './gpxAssignments.ts';
import { noteMissingFiles } from './missingFiles.ts';
import { asList, IN_LIST } from './pathList.ts';
import { clearTimeOverrides } from './timeOverrides.ts';

/** Notes that the cloud has yet to be told that these files are gone. */
export const queueCloudDeletions = (filePaths: readonly string[]) =>
  void queueDeletions.run(asList(filePaths));
const queueDeletions = statement<[paths: string]>(
  'INSERT OR IGNORE INTO deleted_file_infos (filePath) SELECT value FROM json_each(?)',
);
const deleteTags = statement<[paths: string]>(`DELETE FROM custom_tag_assignments WHERE filePath ${IN_LIST}`);
const forgetShared = statement<[paths: string]>(`
  DELETE FROM shared_marks
  WHERE kind IN ('custom_tag_assignments', 'gpx_assignments', 'file_time_override') AND filePath ${IN_LIST}`);
const unlist = statement<[paths: string]>(`DELETE FROM files WHERE filePath ${IN_LIST}`);

/**
 * Takes files that are gone from their folders out of the listing, and deletes their tags, positions and corrected
 * times. What was read from them, their ratings, labels and edits stay, in case they come back or turn up elsewhere.
 */
export function deletePersistedFiles(filePaths: readonly string[]): void {
  inTransaction(() => {
    const paths = asList(filePaths);
    queueCloudDeletions(filePaths);
    deleteTags.run(paths);
    deleteGpxAssignments(filePaths);
    clearTimeOverrides(filePaths);
    forgetShared.run(paths);
    noteMissingFiles(filePaths);
    unlist.run(paths);
  });
}

/** Takes files out of the listing. Everything else that is stored for them stays. */
export const unlistFiles = (filePaths: readonly string[]) => void unlist.run(asList(filePaths));
