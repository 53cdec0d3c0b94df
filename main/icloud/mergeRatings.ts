import { partition } from 'es-toolkit';
import { messageOf } from '../../common/base/errors.ts';
import { nameOf } from '../../common/base/paths.ts';
import {
  computeSyncKey,
  getAllRatingsWithTimestamps,
  getFilePathByFileName,
  inTransaction,
  type RatingRow,
  upsertRatingSynced,
} from '../store/index.ts';
import { type CloudRatingRecord, canSync, deleteRatings, fetchAllRatings, recordNameOf } from './cloudKit.ts';
import { debugLog, succeeds } from './debugLog.ts';

const LOGGED_UNRESOLVED = 3;

/** A rating that was taken back, of which the cloud has not heard yet. */
const isTombstone = ({ rating, synced }: RatingRow) => rating === 0 && synced === 0;
const isInCloud = ({ rating, synced }: RatingRow) => rating > 0 && synced === 1;

/** Takes over what other machines have rated. Answers whether a rating has changed here. */
export async function fetchAndMergeRatings(): Promise<boolean> {
  if (!canSync()) return false;
  // A rating that arrives in the cloud while the list is on its way is missing from the list, but not deleted.
  const sentBefore = new Set(
    getAllRatingsWithTimestamps()
      .filter(isInCloud)
      .map(({ filePath }) => filePath),
  );
  const fetched = await fetchAllRatings().catch((error) => debugLog(`Fetch failed: ${messageOf(error)}`));
  if (!fetched) return false;
  debugLog(`Received ${fetched.length} ratings`);
  const records = await withoutEarlierKinds(fetched);
  return canSync() && inTransaction(() => merge(records, sentBefore));
}

/**
 * Earlier versions stored records by absolute path, and by file name. Both kinds are deleted from the cloud, but those
 * by file name are merged one last time.
 */
async function withoutEarlierKinds(fetched: readonly CloudRatingRecord[]): Promise<CloudRatingRecord[]> {
  const [byPath, others] = partition(fetched, ({ rawRecordName }) => rawRecordName.startsWith('/'));
  const byName = others.filter(({ rawRecordName }) => rawRecordName && !rawRecordName.includes('/'));
  for (const records of [byPath, byName].filter(({ length }) => length > 0))
    await succeeds('Failed to delete earlier records:', () => deleteRatings(records.map(recordNameOf)));
  return others;
}

function merge(records: readonly CloudRatingRecord[], sentBefore: ReadonlySet<string>): boolean {
  const rows = getAllRatingsWithTimestamps().filter((row) => row.rating > 0 || isTombstone(row));
  const { applied, unresolved } = applyRemoteRatings(records, rows);

  const remoteKeys = new Set(records.map(({ filePath }) => filePath));
  const missing = rows.filter(({ filePath }) => !remoteKeys.has(computeSyncKey(filePath)));
  const deleted = missing.filter((row) => isInCloud(row) && sentBefore.has(row.filePath));
  const tombstones = missing.filter(isTombstone);
  for (const { filePath } of deleted) debugLog(`Remote deletion detected: ${filePath}`);
  for (const { filePath } of [...deleted, ...tombstones]) upsertRatingSynced(filePath, 0, Date.now());

  debugLog(
    `Merged: applied=${applied} remoteDeleted=${deleted.length} skippedNoResolve=${unresolved} tombstonesCleaned=${tombstones.length}`,
  );
  return applied + deleted.length > 0;
}

function applyRemoteRatings(records: readonly CloudRatingRecord[], rows: readonly RatingRow[]) {
  const rowByPath = new Map(rows.map((row) => [row.filePath, row]));
  const resolveRatingKey = keyResolverOf([...rowByPath.keys()]);
  const counts = { applied: 0, unresolved: 0 };
  for (const remote of records) {
    const filePath = resolveRatingKey(remote.filePath);
    if (filePath === null) {
      if (++counts.unresolved <= LOGGED_UNRESOLVED) debugLog(`No file for the key ${remote.filePath}`);
    } else if (remoteWins(remote, rowByPath.get(filePath))) {
      upsertRatingSynced(filePath, remote.rating, remote.updatedAt);
      counts.applied++;
    }
  }
  return counts;
}

/**
 * Whether the cloud's rating counts. The later one does, but stars win over their removal here: a purge of missing
 * files removes them too.
 */
function remoteWins(remote: CloudRatingRecord, local: RatingRow | undefined): boolean {
  if (!local || remote.updatedAt > local.updatedAt) return true;
  const overrides = isTombstone(local) && remote.rating > 0;
  if (overrides) debugLog(`Tombstone override: ${local.filePath}`);
  return overrides;
}

/** Finds the rated file with this key, else the rated file with its name, else any file with its name. */
function keyResolverOf(ratedPaths: readonly string[]): (key: string) => string | null {
  const byKey = new Map(ratedPaths.map((filePath) => [computeSyncKey(filePath), filePath]));
  const byName = new Map(ratedPaths.map((filePath) => [nameOf(filePath), filePath]));
  return (key) =>
    (key.indexOf('/') > 0 ? byKey.get(key) : undefined) ??
    byName.get(nameOf(key)) ??
    getFilePathByFileName(nameOf(key));
}
