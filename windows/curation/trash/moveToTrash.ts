import { uniq } from 'es-toolkit';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { TrashOverflowCheck, TrashRoom } from '../../../common/library/trash.ts';
import { type DialogText, showAlert, showConfirm } from '../../dialogs/index.ts';
import { useFileStore } from '../../state/index.ts';
import { changeTrash, explain, hiddenFilesNote, withProgress } from './changeTrash.ts';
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
  const isWanted = await showConfirm({
    text: (t) => t('file.moveTrashConfirm', { count: files.length }),
    files,
    note: noteOf(offline),
    // Thousands of photos, or a slow disk, take seconds to look through for hidden files.
    laterNote: checking.then(({ hiddenCount }) => noteOf(offline, hiddenCount)),
    action: 'file.moveTrash',
  });
  if (!isWanted) return;

  const room = await withProgress('file.moveTrash', files.length, checking);
  if (room.exceedsLimit) return deleteInstead(files, room);
  if (room.totalPurgeFiles > 0 && !(await makeRoom(room))) return;

  const { failedPaths, causes } = await changeTrash('file.moveTrash', files.length, () =>
    window.vexaAPI.trashMoveToTrash(pathsOf(files)),
  );
  await reportFailedFiles(files, failedPaths, 'file.moveFailed', causes);
}

/** What else is chosen: hidden files, which go along, and files on disks that aren't there, which stay. */
const noteOf =
  (offline: Files, hiddenCount = 0): DialogText =>
  (t) =>
    [
      hiddenFilesNote(t, hiddenCount),
      offline.length > 0 && `${t('folder.offline')}: ${t('common.fileCount', { count: offline.length })}`,
    ]
      .filter(Boolean)
      .join('\n');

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
  await reportFailedFiles(files, failedPaths, 'file.failedCount');
}

/** Deletes what has been in the trash for longest. False when the user would rather keep it. */
async function makeRoom({ unitsToDelete }: TrashOverflowCheck): Promise<boolean> {
  await useFileStore.getState().loadTrashData();
  const unitIds = new Set(unitsToDelete.map(({ trashUnitId }) => trashUnitId));
  const dates = uniq(unitsToDelete.map(({ dateStr }) => dateStr)).join(', ');
  const entries = useFileStore.getState().trashEntries.filter(({ trashUnitId }) => unitIds.has(trashUnitId));
  return deletePermanently(entries, (t) => t('file.trashPurgeConfirm', { count: entries.length, dates }));
}

/** Names all files that were refused, also when other photos have come to their paths, so that they left the grid. */
async function reportFailedFiles(
  files: Files,
  failedPaths: readonly string[],
  failure: 'file.moveFailed' | 'file.failedCount',
  causes: readonly string[] = [],
): Promise<void> {
  if (failedPaths.length === 0) return;
  const { offline } = chosenFiles({ store: useFileStore.getState(), targets: failedPaths });
  const [failed, away] = [new Set(failedPaths), new Set(pathsOf(offline))];
  await showAlert({
    text: (t) => t(failure, { count: failed.size }),
    files: files
      .filter(({ filePath }) => failed.has(filePath))
      .map((file) => ({ ...file, reason: away.has(file.filePath) ? 'folder.offline' : undefined })),
    note: () => explain(causes),
  });
}

const pathsOf = (files: Files) => files.map(({ filePath }) => filePath);
