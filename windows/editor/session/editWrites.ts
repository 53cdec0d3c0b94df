/** Writes edits to the library, and holds on to those that could not be written. */

import { messageOf } from '../../../common/base/errors.ts';
import { nameOf } from '../../../common/base/paths.ts';
import type { Edit } from '../../../common/edit/edit.ts';
import type { EditParamsRow, EditPayload } from '../../../common/edit/editParams.ts';
import { dialogQueue, showConfirm } from '../../dialogs/index.ts';
import { logSaveComplete, persistedEditState } from '../../edit/index.ts';
import { saveBeforeClose, useFileStore } from '../../state/index.ts';
import type { OpenStill } from './editorStore.ts';
import { showEditorAlert } from './showEditorAlert.ts';

interface EditWrite {
  still: OpenStill;
  edit: Edit;
  /** Null removes the stored edit. */
  payload: EditPayload | null;
  /** Whether the user has reset the edit, and not merely taken back each change. */
  isReset: boolean;
  makePictures: () => Promise<void>;
}

/** By display path. Only the newest write of a still is held. */
const underWay = new Map<string, { write: EditWrite; isDone: Promise<boolean> }>();
const failed = new Map<string, { write: EditWrite; failedAt: number }>();

/** Sends the request before it returns. Tries twice, then tells the user and answers false. */
export function writeEdit(write: EditWrite): Promise<boolean> {
  const { path } = write.still;
  const isDone = writeOrReport(write).finally(() => isNewest(write) && underWay.delete(path));
  underWay.set(path, { write, isDone });
  return isDone;
}

export const isBeingWritten = (path: string) => underWay.has(path);

const isNewest = (write: EditWrite) => underWay.get(write.still.path)?.write === write;

async function writeOrReport(write: EditWrite): Promise<boolean> {
  const { path } = write.still;
  const startedAt = performance.now();
  failed.delete(path);
  for (const isLastTry of [false, true]) {
    try {
      await send(write);
      logSaveComplete(path, startedAt);
      return true;
    } catch (error) {
      console.error('[EditMode] the edit could not be saved:', path, error);
      // A newer edit is on its way, and must not be overwritten by this one.
      if (!isNewest(write)) return endOfWrites(path);
      if (isLastTry) void showSaveFailure(write, error);
    }
  }
  failed.set(path, { write, failedAt: Date.now() });
  saveBeforeClose(retryFailedWrites);
  return false;
}

/** Stills whose alert is open. Whoever goes to free the disk leaves the window, and each time the save fails again. */
const reported = new Set<string>();

async function showSaveFailure({ still }: EditWrite, error: unknown): Promise<void> {
  const { path, sourcePath } = still;
  if (reported.has(path)) return;
  reported.add(path);
  await showEditorAlert((t) =>
    t('edit.alert.saveFailed', { name: nameOf(sourcePath), reason: messageOf(error) }),
  );
  reported.delete(path);
}

/** The last chance for them, whether or not an editor is open by then. */
async function retryFailedWrites(): Promise<void> {
  do {
    await Promise.all(
      [...failed].map(async ([path, { write }]) => {
        const row = await window.vexaAPI.editParamsGet(path);
        if (takeUnsavedEdit(path, row)) await writeEdit(write);
      }),
    );
  } while (failed.size > 0 && !(await givesUpUnsaved()));
}

/** Asked when the window closes, so no other dialog needs its answer. */
async function givesUpUnsaved(): Promise<boolean> {
  window.vexaAPI.previewBeforeCloseAsks();
  for (const dialog of dialogQueue.getState()) dialog.answer(false);
  const names = Array.from(failed.values(), ({ write }) => nameOf(write.still.sourcePath)).join(', ');
  const isGivenUp = await showConfirm({
    text: (t) => t('edit.confirm.closeUnsaved', { names }),
    action: 'edit.closeUnsaved',
    cancelLabel: 'metadata.retry',
    isIrreversible: true,
  });
  if (isGivenUp) failed.clear();
  return isGivenUp;
}

function send({ still, payload, isReset, makePictures }: EditWrite): Promise<void> {
  const filePath = still.path;
  if (!payload) return removeStoredEdit(filePath, isReset);
  const afterSave = () => useFileStore.getState().addEditedFilePath(filePath);
  return persistedEditState.save({
    filePath,
    payload,
    afterSave,
    syncArtifacts: makePictures,
    deferArtifacts: true,
  });
}

/** Resolves as soon as the record is gone. Its pictures may have to wait for a job that is still making them. */
export function removeStoredEdit(filePath: string, isReset?: boolean): Promise<void> {
  return new Promise((resolve, reject) => {
    const afterClear = () => {
      useFileStore.getState().removeEditedFilePath(filePath);
      resolve();
    };
    persistedEditState.clear({ filePath, isReset, afterClear }).catch((error) => {
      console.warn('[EditMode] the edit or its pictures could not be removed:', filePath, error);
      reject(error);
    });
  });
}

/** Whether the last edit of a still is stored, once its write has ended. */
export const endOfWrites = async (path: string): Promise<boolean> =>
  underWay.get(path)?.isDone ?? !failed.has(path);

export const endOfAllWrites = () => Promise.all([...underWay.keys()].map(endOfWrites));

/** The edit that the library refused, unless another one was stored since. The caller has to save it. */
export function takeUnsavedEdit(path: string, row: EditParamsRow | null): Edit | null {
  const unsaved = failed.get(path);
  failed.delete(path);
  return unsaved && unsaved.failedAt >= (row?.updatedAt ?? 0) ? unsaved.write.edit : null;
}
