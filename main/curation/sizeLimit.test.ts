/*
 * Checks which units of the trash would have to go for new files. Each case stores a limit, fills
 * the trash with 5 GB from three days, and compares the days and the number of files that are
 * picked, oldest first.
 */
import { expect, it } from 'vitest';
import { withVolumes } from '../folders/testing/exampleVolumes.ts';
import { insertTrashEntry, setSetting } from '../store/index.ts';
import { checkTrashOverflow } from './sizeLimit.ts';

const GB = 1024 ** 3;

withVolumes();

/** With units of 1, 2 and 2 GB: as much as it usually may hold. */
function fillTrash(): void {
  const paths = {
    originalPath: '',
    originalFolderPath: '',
    trashPath: '',
    fileName: '',
    folderId: null,
    foreignVolume: null,
  };
  const kind = { mediaType: 'movie', codecType: 'MOV' } as const;
  for (const [day, size] of [
    [1, 1],
    [2, 1],
    [2, 1],
    [3, 2],
  ] as const)
    insertTrashEntry({
      ...paths,
      ...kind,
      trashUnitId: `unit ${day}`,
      fileSize: size * GB,
      deletedAt: new Date(2024, 4, day).getTime(),
    });
}

// With 1 GB and 1 byte to come, the total is 6 GB and 1 byte. Without the oldest unit it is still
// one byte above the usual 5 GB, so the second unit goes too: 3 files. A limit that is no number,
// or 0, counts as 5 GB.
it.each<[newBytes: number, limit: string, exceedsLimit: boolean, days: string[], files: number]>([
  [0, '', false, [], 0],
  [1, '', false, ['2024-05-01'], 1],
  [1 * GB, '', false, ['2024-05-01'], 1],
  [1 * GB + 1, '', false, ['2024-05-01', '2024-05-02'], 3],
  [5 * GB, '', false, ['2024-05-01', '2024-05-02', '2024-05-03'], 4],
  [5 * GB + 1, '', true, [], 0],
  [2.5 * GB, '7.5', false, [], 0],
  [1, 'a lot', false, ['2024-05-01'], 1],
  [1, '0', false, ['2024-05-01'], 1],
  [Number.NaN, '', false, [], 0],
])('makes room for %d bytes within "%s" GB', (newBytes, limit, exceedsLimit, days, totalPurgeFiles) => {
  setSetting('trashSizeLimitGB', limit);
  fillTrash();
  const check = checkTrashOverflow(newBytes);
  expect(check).toMatchObject({ exceedsLimit, totalPurgeFiles });
  expect(check.unitsToDelete.map(({ dateStr }) => dateStr)).toEqual(days);
});
