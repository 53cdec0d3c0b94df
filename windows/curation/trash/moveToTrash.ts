import type { FileEntry } from '../../../common/mediaFile.ts';
import type { TrashOverflowCheck } from '../../../common/trash.ts';
import { useFileStore } from '../../state/index.ts';
import { changeTrash } from './changeTrash.ts';
import { ask, type Text, tell } from './messages.ts';
import { type ChosenFiles, chosenFiles } from './targets.ts';

type Files = readonly FileEntry[];

const GIGABYTE = 1024 ** 3;

/** Takes files out of the library, once the user has agreed to that and to whatever has to go for them. */
export async function moveToTrash({ withinReach: files, offline }: ChosenFiles): Promise<void> {
  const isWanted = await ask({
    text: (t) => t('file.moveTrashConfirm', { count: files.length }),
    files,
    note: (t) =>
      offline.length > 0 ? `${t('folder.offline')}: ${t('common.fileCount', { count: offline.length })}` : '',
    action: 'file.moveTrash',
  });
  if (!isWanted) return;

  const bytes = files.reduce((sum, { fileSize }) => sum + fileSize, 0);
  const room = await window.vexaAPI.trashCheckOverflow(bytes);
  if (room.exceedsLimit) return deleteInstead(files, bytes, room.limitGB);
  if (room.totalPurgeFiles > 0 && !(await makeRoom(room))) return;

  const { failedPaths } = await changeTrash('file.moveTrash', files.length, () =>
    window.vexaAPI.trashMoveToTrash(pathsOf(files)),
  );
  await tellOfFailed(failedPaths, (t) => t('file.moveFailed', { count: failedPaths.length }));
}

/** For more than the trash may hold. */
async function deleteInstead(files: Files, bytes: number, limit: number): Promise<void> {
  const isWanted = await ask({
    text: (t) => t('file.trashDirectDeleteConfirm', { size: (bytes / GIGABYTE).toFixed(1), limit }),
    files,
    note: (t) => t('common.fileCount', { count: files.length }),
    action: 'file.permanentDelete',
    isForGood: true,
  });
  if (!isWanted) return;

  const { failedPaths } = await changeTrash('file.permanentDelete', files.length, () =>
    window.vexaAPI.trashDirectDelete(pathsOf(files)),
  );
  await tellOfFailed(failedPaths, (t) => t('file.failedCount', { count: failedPaths.length }));
}

/** Deletes what has been in the trash for longest. False when the user would rather keep it. */
async function makeRoom({ unitsToDelete, totalPurgeFiles: count }: TrashOverflowCheck): Promise<boolean> {
  const dates = [...new Set(unitsToDelete.map(({ dateStr }) => dateStr))].join(', ');
  const isWanted = await ask({
    text: (t) => t('file.trashPurgeConfirm', { count, dates }),
    action: 'file.permanentDelete',
    isForGood: true,
  });
  if (isWanted)
    await changeTrash('file.permanentDelete', count, () =>
      window.vexaAPI.trashPurgeUnits(unitsToDelete.map(({ trashUnitId }) => trashUnitId)),
    );
  return isWanted;
}

async function tellOfFailed(filePaths: readonly string[], text: Text): Promise<void> {
  if (filePaths.length === 0) return;
  const { withinReach, offline } = chosenFiles({ store: useFileStore.getState(), targets: filePaths });
  const outOfReach = offline.map((file) => ({ ...file, reason: 'folder.offline' as const }));
  await tell({ text, files: [...withinReach, ...outOfReach] });
}

const pathsOf = (files: Files) => files.map(({ filePath }) => filePath);
