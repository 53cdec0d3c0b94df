import { sumBy } from 'es-toolkit';
import type { TrashOverflowCheck, TrashRoom } from '../../common/library/trash.ts';
import { getFileEntries, getSetting, getTrashTotalSize, getTrashUnits, setSetting } from '../store/index.ts';
import { reachableFiles } from './reachableFiles.ts';
import { findHidden, goesTo } from './sidecars.ts';
import { formatLocalTime } from './trashFolder.ts';

const KEY = 'trashSizeLimitGB';
const DEFAULT_GB = 5;
const GIGABYTE = 1024 ** 3;

/** How much the trash may hold. Without a number that makes sense, the usual limit counts. */
export function getTrashSizeLimit(): number {
  const limitGB = Number.parseFloat(getSetting(KEY) ?? '');
  return limitGB > 0 ? limitGB : DEFAULT_GB;
}

export function setTrashSizeLimit(limitGB: number): void {
  setSetting(KEY, String(limitGB));
}

/** Whether files of the library fit into the trash, with what goes along. Nothing is fetched from a cloud for this. */
export async function checkRoomFor(filePaths: readonly string[]): Promise<TrashRoom> {
  const hidden = await findHidden(await reachableFiles(filePaths), false);
  const following = hidden.filter(goesTo('trash'));
  const bytes = sumBy([...getFileEntries(filePaths), ...following], ({ fileSize }) => fileSize);
  const check = checkTrashOverflow(bytes);
  // What exceeds the limit can only be deleted.
  const going = check.exceedsLimit ? hidden.filter(goesTo('nowhere')) : following;
  return { ...check, bytes, hiddenCount: going.length };
}

/** Whether new files fit into the trash, and which of its units would have to go for them. Changes nothing. */
export function checkTrashOverflow(newBytes: number): TrashOverflowCheck {
  const limitGB = getTrashSizeLimit();
  const limit = limitGB * GIGABYTE;
  const exceedsLimit = newBytes > limit;
  const unitsToDelete: TrashOverflowCheck['unitsToDelete'] = [];
  let size = getTrashTotalSize() + newBytes;
  for (const { trashUnitId, deletedAt, fileCount, totalSize } of getTrashUnits().reverse()) {
    if (exceedsLimit || !(size > limit)) break;
    unitsToDelete.push({
      trashUnitId,
      dateStr: formatLocalTime(deletedAt).slice(0, 10),
      fileCount,
      totalSize,
    });
    size -= totalSize;
  }
  const totalPurgeFiles = sumBy(unitsToDelete, ({ fileCount }) => fileCount);
  return { exceedsLimit, limitGB, unitsToDelete, totalPurgeFiles };
}
