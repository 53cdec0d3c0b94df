/*
 * Copies scrub strips from the thumbnail folder to iCloud Drive while the setting for it is 'true'
 * and no deletion is running.
 */
import { cp } from 'node:fs/promises';
import path from 'node:path';
import { exists } from '../files/index.ts';
import { getSetting, getThumbnailDir } from '../store/index.ts';
import { isDeletingAll } from './cloudKit.ts';
import { succeeds } from './debugLog.ts';
import { changeDriveRecord, getICloudScrubDir } from './driveFolders.ts';

/** Copies a clip's scrub strip once, and notes in an index which clip it belongs to. Never rejects. */
export async function copyScrubToICloud(scrubDirName: string, filePath: string): Promise<void> {
  const folder = getICloudScrubDir();
  if (!folder || isDeletingAll() || getSetting('icloudScrubSync') !== 'true') return;
  const source = path.join(getThumbnailDir(), scrubDirName);
  const target = path.join(folder, scrubDirName);
  // An existing target folder counts as done, and is neither compared nor refreshed.
  if (!(await exists(source)) || (await exists(target))) return;
  await succeeds('Failed to copy a scrub strip:', async () => {
    await cp(source, target, { recursive: true });
    // Written after the copy, so a failed copy gets no entry. The spread keeps the entries of
    // other clips.
    await changeDriveRecord(path.join(folder, 'index.json'), (index) => ({
      ...index,
      [filePath]: scrubDirName,
    }));
  });
}
