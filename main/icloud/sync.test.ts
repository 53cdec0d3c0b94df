import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { range } from 'es-toolkit';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { setMacSystem } from '../helperBridge/index.ts';
import { eventually, withMac } from '../helperBridge/testing/exampleMac.ts';
import { canUseStandInHelpers, type Rule } from '../helperBridge/testing/standInHelpers.ts';
import {
  deletePersistedFiles,
  getAllRatings,
  getUnsyncedFiles,
  getUnsyncedRatings,
  isRated,
  setCachedEntry,
  setRating,
  upsertPersistedFiles,
  upsertRatingSynced,
} from '../store/index.ts';
import { listed, seen } from '../store/testing/exampleRecords.ts';
import { cloudKitBridge, stopCloudKitHelper } from './cloudKit.ts';
import { getICloudLutDir } from './driveFolders.ts';
import { deleteICloudData, purgeAndResync } from './emptyCloud.ts';
import { fetchAndMergeRatings } from './mergeRatings.ts';
import {
  pauseSyncDuringScan,
  performFullSync,
  pushPendingSync,
  resumeSyncAfterScan,
  startPeriodicSync,
  stopPeriodicSync,
} from './passes.ts';
import { pushUnsyncedFileInfos } from './pushFileInfos.ts';
import { syncSingleRating } from './pushRatings.ts';

const list = (...names: string[]) => upsertPersistedFiles(names.map((name) => listed(`/photos/${name}`)));
/**
 * The default time of 100 equals that of most synced ratings below, which makes a tie unless a
 * test passes another.
 */
const record = (key: string, rating = 3, updatedAt = 100, rawRecordName = key) => ({
  filePath: key,
  rating,
  updatedAt,
  rawRecordName,
});
const ratings = (...data: object[]): Rule => ({ command: 'fetchAllRatings', data });
const fileInfos = (...filePaths: string[]): Rule => ({
  command: 'fetchAllFileInfos',
  data: filePaths.map((filePath) => ({ filePath })),
});

describe.runIf(canUseStandInHelpers)('iCloud', () => {
  const mac = withMac(stopCloudKitHelper);
  // The rules come first, so that the helper has its answers by the time it starts.
  const connect = (...rules: Rule[]) => {
    mac.helpers.follow(...rules);
    cloudKitBridge.start();
  };

  it('merges ratings by time, lets stars win over their removal, and follows deletions', async () => {
    // 'older' takes 5 stars because 101 is later than 100, while 'same' keeps 1 on a tie.
    // 'cleared' gets its 4 stars back, as stars win over a removal. 'gone' was in the cloud before
    // and is missing from the list, so it loses its rating; 'unsent' is missing too, but was never
    // there.
    list('older', 'same', 'cleared', 'gone', 'unsent', 'byName', 'legacy', 'forgotten');
    for (const name of ['older', 'same', 'gone']) upsertRatingSynced(`/photos/${name}`, 1, 100);
    setRating('/photos/cleared', 0);
    setRating('/photos/forgotten', 0);
    setRating('/photos/unsent', 2);
    connect(
      ratings(
        record('photos/older', 5, 101),
        record('photos/same', 5, 100),
        record('photos/cleared', 4),
        record('byName'),
        record('/photos/legacy'),
        record('elsewhere/unknown'),
      ),
    );
    expect(await fetchAndMergeRatings()).toBe(true);
    expect(getAllRatings()).toEqual({
      '/photos/older': 5,
      '/photos/same': 1,
      '/photos/cleared': 4,
      '/photos/unsent': 2,
      '/photos/byName': 3,
    });
    expect(getUnsyncedRatings()).toMatchObject([{ filePath: '/photos/unsent' }]);
    // The removal is settled, yet its row remains with a rating of 0.
    expect(isRated('/photos/forgotten')).toBe(true);
    // One batch for each earlier kind: names that start with a slash, then names without any.
    // 'elsewhere/unknown' is neither, so it stays although no file matches it.
    expect(mac.helpers.paramsOf('batchDeleteRatings')).toEqual([
      { recordNames: ['/photos/legacy'] },
      { recordNames: ['byName'] },
    ]);
  });

  it.each<Partial<Rule>>([
    { error: 'Offline' },
    { data: null },
    { data: [{ rating: 'x' }] },
    { acts: 'exits' },
  ])('loses no rating when the list of the cloud is %o', async (rule) => {
    // This rating counts as being in the cloud, so taking a failed answer for an empty list would
    // delete it.
    upsertRatingSynced('/photos/a', 4, 100);
    connect({ command: 'fetchAllRatings', ...rule });
    expect(await fetchAndMergeRatings()).toBe(false);
    expect(getAllRatings()).toEqual({ '/photos/a': 4 });
  });

  it('keeps a rating that reaches the cloud while the list is on its way', async () => {
    // The helper holds back its empty list until release(), and the rating is given in between.
    connect({ ...ratings(), acts: 'waits' });
    const merged = fetchAndMergeRatings();
    setRating('/photos/a', 4);
    syncSingleRating('/photos/a', 4);
    // The rating has to be marked as synced before the list arrives; otherwise it would survive
    // merely as unsent, and the check against sentBefore would go untested.
    await eventually(() => expect(getUnsyncedRatings()).toEqual([]));
    mac.helpers.release();
    await merged;
    expect(getAllRatings()).toEqual({ '/photos/a': 4 });
  });

  it('sends files in batches, and stops at one that fails', async () => {
    list(...range(2500).map((number) => `${number}.nef`));
    // File 1500 falls into the second batch. The first 1000 stay marked, the failed 1000 are
    // unmarked and the last 500 are never read, which leaves 1500.
    connect({ command: 'batchSaveFileInfos', about: '/1500.nef', error: 'Quota' });
    await pushUnsyncedFileInfos();
    expect(mac.helpers.commands()).toHaveLength(2);
    expect(getUnsyncedFiles(9999)).toHaveLength(1500);
  });

  it('sends what is known of files, and deletes in the cloud only what has not come back', async () => {
    list('a', 'left', 'back');
    // An fps of 0 and an empty lensModel must not show up in the item, and profile must arrive as
    // pictureControl.
    setCachedEntry(seen('/photos/a', { metadata: '{"fps":0,"lensModel":"","profile":"Flat","iso":"64"}' }));
    deletePersistedFiles(['/photos/left', '/photos/back']);
    // Listing the file again takes it off the pending deletions, so only 'left' is deleted below.
    list('back');
    connect(ratings(record('photos/a'), record('photos/left')), fileInfos('/photos/a', '/old'));
    await performFullSync();
    expect(mac.helpers.paramsOf('batchSaveFileInfos')[0]?.items).toContainEqual({
      filePath: '/photos/a',
      fileName: 'a',
      folderPath: '/photos',
      codecType: 'NEF',
      fileSize: 1,
      pictureControl: 'Flat',
      iso: '64',
    });
    // The first call comes from the pending deletions, the second from the cleanup of orphans.
    expect(mac.helpers.paramsOf('batchDeleteFileInfos')).toEqual([
      { filePaths: ['/photos/left'] },
      { filePaths: ['/old'] },
    ]);
    expect(mac.helpers.paramsOf('batchDeleteRatings')).toEqual([{ recordNames: ['photos/left'] }]);
  });

  it('makes a pass every 30 seconds, but none during scans, and no scan starts them', async () => {
    // Only the interval is faked; other timers keep running for the helper and for eventually().
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    onTestFinished(() => void vi.useRealTimers());
    list('a', 'b');
    setRating('/photos/b', 2);
    connect(ratings(record('photos/a')));
    const send = vi.spyOn(cloudKitBridge, 'send');
    // The check follows the tick at once, so it relies on a pass sending its first command without
    // waiting for anything before.
    const sendsInNextPeriod = () => {
      send.mockClear();
      vi.advanceTimersByTime(30_000);
      return send.mock.calls.length > 0;
    };

    // No timer was running at the pause, so the resume has nothing to start.
    pauseSyncDuringScan();
    resumeSyncAfterScan();
    expect(sendsInNextPeriod()).toBe(false);
    startPeriodicSync();
    // Two scans overlap: the first resume lowers the count from 2 to 1 and changes nothing, the
    // second brings it to 0 and starts the timer.
    pauseSyncDuringScan();
    pauseSyncDuringScan();
    resumeSyncAfterScan();
    expect(sendsInNextPeriod()).toBe(false);
    resumeSyncAfterScan();
    expect(sendsInNextPeriod()).toBe(true);
    await eventually(() => expect(getUnsyncedRatings()).toEqual([]));
    expect(getAllRatings()).toEqual({ '/photos/a': 3, '/photos/b': 2 });
    stopPeriodicSync();
    expect(sendsInNextPeriod()).toBe(false);
  });

  it('sends every rating again after a purge', async () => {
    list('a');
    // Already marked as synced, so an ordinary push would skip it. After the purge it goes out
    // with its old time of 100.
    upsertRatingSynced('/photos/a', 4, 100);
    connect(ratings(record('photos/a')), fileInfos());
    await purgeAndResync();
    expect(mac.helpers.paramsOf('saveRating')).toEqual([
      { filePath: '/photos/a', rating: 4, updatedAt: 100, ratingKey: 'photos/a' },
    ]);
  });

  it('deletes everything in the cloud and no rating here, also when a scan ends meanwhile', async () => {
    list('a');
    upsertRatingSynced('/photos/a', 4, 100);
    const luts = getICloudLutDir() ?? '';
    mkdirSync(path.join(luts, 'more'), { recursive: true });
    // Three files and the folder 'more' make the 4 LUT entries counted below.
    for (const name of ['fileLuts.json', 'more/1', 'more/2']) writeFileSync(path.join(luts, name), '');
    // The second record carries the raw name of the first, x/1, so three records count as two
    // deleted ratings.
    mac.helpers.follow(
      { ...fileInfos('/photos/a'), acts: 'waits' },
      ratings(record('x/1'), record('x/2', 3, 100, 'x/1'), record('x/3', 3, 100, '')),
    );

    // Not awaited: the helper holds the first answer back, so the next two calls fall into the
    // running deletion. The list of commands below shows that neither sent anything.
    const deleted = deleteICloudData();
    await pushPendingSync();
    syncSingleRating('/photos/a', 4);
    mac.helpers.release();
    expect(await deleted).toEqual({
      ok: true,
      deletedFileInfoCount: 1,
      deletedRatingCount: 2,
      scrubEntriesDeleted: 0,
      lutEntriesDeleted: 4,
    });
    expect(mac.helpers.commands()).toEqual([
      'fetchAllFileInfos',
      'batchDeleteFileInfos',
      'fetchAllRatings',
      'batchDeleteRatings',
    ]);
    expect([getAllRatings(), existsSync(luts), cloudKitBridge.available]).toEqual([
      { '/photos/a': 4 },
      false,
      false,
    ]);
  });

  it('does not report as deleted what it could not reach', async () => {
    mac.helpers.follow({ command: 'fetchAllFileInfos', error: 'Offline' });
    expect(await deleteICloudData()).toMatchObject({ ok: false, error: 'Offline' });
    // Without a Mac system the deletion still resolves, with the failure in its summary.
    setMacSystem(null);
    expect(await deleteICloudData()).toMatchObject({ ok: false, error: 'CloudKit bridge is not available' });
  });
});
