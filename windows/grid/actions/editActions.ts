import { messageOf } from '../../../common/base/errors.ts';
import { createClipboardFromRow } from '../../../common/edit/clipboard.ts';
import { type CommandContext, stillTargets } from '../../commands/index.ts';
import { showAlert, showConfirm } from '../../dialogs/index.ts';
import { applyClipboardToFiles, persistedEditState } from '../../edit/index.ts';
import { invalidateThumbnailCache, reportFailure } from '../../state/index.ts';

export const editedTargets = ({ store, targets }: CommandContext) =>
  targets.filter((path) => store.editedFilePaths.has(path));

export async function copyEdit({ store, file }: CommandContext): Promise<void> {
  const clip = file && createClipboardFromRow(await window.vexaAPI.editParamsGet(file.filePath));
  if (clip) store.setEditClipboard(clip);
}

export async function pasteEdit(context: CommandContext): Promise<void> {
  const { editClipboard: clip, addEditedFilePath } = context.store;
  const filePaths = stillTargets(context);
  if (!clip) return;
  const isWanted = await showConfirm({
    text: (t) => t('file.pasteConfirm'),
    action: 'edit.paste.action',
    isIrreversible: true,
  });
  if (!isWanted) return;

  let done = 0;
  const afterSave = (filePath: string) => {
    addEditedFilePath(filePath);
    done++;
  };
  try {
    await applyClipboardToFiles({ clip, filePaths, mergeSdkState: true, deletePreview: true, afterSave });
  } catch (error) {
    await showAlert({
      text: (t) => t('file.pasteStopped', { done, count: filePaths.length, error: messageOf(error) }),
    });
  }
}

export async function removeEdit(context: CommandContext): Promise<void> {
  const isWanted = await showConfirm({
    text: (t) => t('file.removeEditConfirm'),
    action: 'file.removeEdit',
    isIrreversible: true,
  });
  if (!isWanted) return;

  const filePaths = editedTargets(context);
  const { removeEditedFilePath } = context.store;
  const removeFrom = (filePath: string) =>
    persistedEditState.clear({
      filePath,
      isReset: true,
      leavesThumbnail: true,
      afterClear: () => removeEditedFilePath(filePath),
    });
  // One after another, the edits of a whole wedding would take a minute. A failure leaves the others to go on.
  await Promise.all(filePaths.map((filePath) => removeFrom(filePath).catch(reportFailure)));
  await window.vexaAPI.regenerateThumbnails(filePaths);
  invalidateThumbnailCache(filePaths);
  await window.vexaAPI.clearMetadataCache(filePaths);
  window.vexaAPI.batchLoadMetadata(filePaths);
}
