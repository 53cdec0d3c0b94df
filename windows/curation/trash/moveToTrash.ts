import { uniq } from 'es-toolkit';
import { withTimeLimit } from '../../../common/base/withTimeLimit.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { TrashOverflowCheck, TrashRoom } from '../../../common/library/trash.ts';
import { showAlert, showConfirm } from '../../dialogs/index.ts';
import { useFileStore } from '../../state/index.ts';
import { changeTrash, explain, hiddenFilesNote } from './changeTrash.ts';
import { deletePermanently } from './deletePermanently.ts';
import { type ChosenFiles, chosenFiles } from './targets.ts';

type Files = readonly FileEntry[];

const GIGABYTE = 1024 ** 3;

/**
 * Moves files to the trash once the user agrees. Where the trash lacks room, the user is asked to delete its oldest
 * files. Files that exceed its limit can only be deleted at once.
 */
export async function moveToTrash({ online: files, offline }: ChosenFiles): Promise<void> {
  const checking = window.vexaAPI.trashCheckOverflow(pathsOf(files));
  // On a slow disk, looking for hidden files takes too long to wait for with the question.
  const found = await withTimeLimit(500, checking);
  const asking = showConfirm({
    text: (t) => t('file.moveTrashConfirm', { count: files.length }),
    files,
    note: (t) =>
      [
        hiddenFilesNote(t, found?.hiddenCount ?? 0),
        offline.length > 0 && `${t('folder.offline')}: ${t('common.fileCount', { count: offline.length })}`,
      ]
        .filter(Boolean)
        .join('\n'),
    action: 'file.moveTrash',
  });
  const [isWanted, room] = await Promise.all([asking, checking]);
  if (!isWanted) return;

  if (room.exceedsLimit) return deleteInstead(files, room);
  if (room.totalPurgeFiles > 0 && !(await makeRoom(room))) return;

  const { failedPaths, causes } = await changeTrash('file.moveTrash', files.length, () =>
    window.vexaAPI.trashMoveToTrash(pathsOf(files)),
  );
  await reportFailedFiles(failedPaths, 'file.moveFailed', causes);
}

/** Offers permanent deletion for files that exceed the size limit of the trash. */
async function deleteInstead(files: Files, { bytes, limitGB, hiddenCount }: TrashRoom): Promise<void> {
  const isWanted = await showConfirm({
    text: (t) => t('file.trashDirectDeleteConfirm', { size: (bytes / GIGABYTE).toFixed(1), limit: limitGB }),
    files,
    note: (t) =>
      `${t('common.fileCount', { count: files.length })} ${hiddenFilesNote(t, hiddenCount)}`.trim(),
    action: 'file.permanentDelete',
    isIrreversible: true,
  });
  if (!isWanted) return;

  const { failedPaths } = await changeTrash('file.permanentDelete', files.length, () =>
    window.vexaAPI.trashDirectDelete(pathsOf(files)),
  );
  await reportFailedFiles(failedPaths, 'file.failedCount');
}

/** Deletes what has been in the trash for longest. False when the user would rather keep it. */
async function makeRoom({ unitsToDelete }: TrashOverflowCheck): Promise<boolean> {
  await useFileStore.getState().loadTrashData();
  const unitIds = new Set(unitsToDelete.map(({ trashUnitId }) => trashUnitId));
  const dates = uniq(unitsToDelete.map(({ dateStr }) => dateStr)).join(', ');
  const entries = useFileStore.getState().trashEntries.filter(({ trashUnitId }) => unitIds.has(trashUnitId));
  return deletePermanently(entries, (t) => t('file.trashPurgeConfirm', { count: entries.length, dates }));
}

/** Files that have left the library in some other way meanwhile don't count as failures. */
async function reportFailedFiles(
  failedPaths: readonly string[],
  failure: 'file.moveFailed' | 'file.failedCount',
  causes: readonly string[] = [],
): Promise<void> {
  const { online, offline } = chosenFiles({ store: useFileStore.getState(), targets: failedPaths });
  const files = [...online, ...offline.map((file) => ({ ...file, reason: 'folder.offline' as const }))];
  if (files.length > 0)
    await showAlert({
      text: (t) => t(failure, { count: files.length }),
      files,
      note: () => explain(causes),
    });
}

const pathsOf = (files: Files) => files.map(({ filePath }) => filePath);
