/** Writes edits to the library, and keeps those that could not be written. For merging, see `othersEdits.ts`. */

import { messageOf } from '../../../common/base/errors.ts';
import { nameOf } from '../../../common/base/paths.ts';
import type { Edit } from '../../../common/edit/edit.ts';
import type { EditPayload } from '../../../common/edit/editParams.ts';
import { dialogQueue } from '../../dialogs/index.ts';
import { logSaveComplete, persistedEditState } from '../../edit/index.ts';
import { askWhileSaving, saveBeforeClose, useFileStore } from '../../state/index.ts';
import type { OpenStill } from './editorStore.ts';
import { showEditorAlert } from './showEditorAlert.ts';

export interface EditWrite {
  still: OpenStill;
  edit: Edit;
  /** Null removes the stored edit. */
  payload: EditPayload | null;
  /** Whether the user has reset the edit, and not just undone each change. A reset replaces whatever edit is stored. */
  isReset: boolean;
  changedAt: number | undefined;
  makePictures: () => Promise<void>;
}

/** The stored edit to which the changes of a write were made. */
export interface EditBase {
  edit: Edit;
  row: EditPayload | null;
  /** Makes the same changes to the edit that another editor has stored meanwhile. */
  rebase: (row: EditPayload | null) => EditWrite;
}

export interface PendingWrite {
  write: EditWrite;
  base: EditBase;
}

interface WriteUnderWay extends PendingWrite {
  isDone: Promise<boolean>;
  /** The write after its changes were made to an edit that another editor has stored meanwhile. */
  rebased?: EditWrite;
}

/** By display path. Only the newest write of a still is held. */
const underWay = new Map<string, WriteUnderWay>();
const failed = new Map<string, PendingWrite>();

/** Sends the request before it returns. Tries twice, then tells the user and answers false. */
export function writeEdit(write: EditWrite, base: EditBase): Promise<boolean> {
  const { path } = write.still;
  const isDone = writeOrReport(write, base).finally(() => isNewest(write) && underWay.delete(path));
  underWay.set(path, { write, base, isDone });
  // The editor may have closed by the time the window does.
  saveBeforeClose(endOfAllWrites);
  return isDone;
}

/** The edit that the writes under way build on; undefined when there are none. */
export const editBeforeWrites = (path: string) => underWay.get(path)?.base.edit;

/** Whether the editor's own edit is being stored as it is, not merged with that of another editor. */
export const isBeingWritten = (path: string) => underWay.has(path) && !underWay.get(path)?.rebased;

const isNewest = (write: EditWrite) => underWay.get(write.still.path)?.write === write;

async function writeOrReport(write: EditWrite, base: EditBase): Promise<boolean> {
  const { path } = write.still;
  const startedAt = performance.now();
  failed.delete(path);
  for (const isLastTry of [false, true]) {
    try {
      if (!(await store(write, base))) return endOfWrites(path);
      logSaveComplete(path, startedAt);
      return true;
    } catch (error) {
      console.error('[EditMode] the edit could not be saved:', path, error);
      // A newer edit is on its way, and must not be overwritten by this one.
      if (!isNewest(write)) return endOfWrites(path);
      if (isLastTry) void showSaveFailure(write, error);
    }
  }
  // When this write is tried again, another editor may have stored a newer edit, which an old reset must not remove.
  failed.set(path, { write: { ...write, isReset: false }, base });
  saveBeforeClose(retryFailedWrites);
  return false;
}

/**
 * If another editor has stored an edit meanwhile, makes the changes to that edit. Answers false when a newer write of
 * this editor has taken over.
 */
async function store(write: EditWrite, base: EditBase): Promise<boolean> {
  const { path } = write.still;
  let replaces = write.isReset ? undefined : base.row;
  for (let latest = write; !(await send(latest, replaces)); ) {
    replaces = await window.vexaAPI.editParamsGet(path);
    const current = underWay.get(path);
    if (current?.write !== write) return false;
    latest = base.rebase(replaces);
    current.rebased = latest;
  }
  return true;
}

/**
 * Stills whose alert is open, so that no second one opens: each time the user leaves the window, the save fails again.
 */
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

/**
 * Runs when the window closes, even if no editor is open: the last chance to store these edits. Answers "stay" when the user
 * wants to keep the window.
 */
async function retryFailedWrites(): Promise<unknown> {
  await Promise.all([...failed.keys()].map(endOfWritesOrRetry));
  if (failed.size === 0) return;
  const answer = await askAboutUnsaved();
  if (answer === 'other') return retryFailedWrites();
  if (answer === 'action') failed.clear();
  return answer ?? 'stay';
}

/** Runs while the window closes, so the questions of other open dialogs are answered with no. */
function askAboutUnsaved() {
  for (const dialog of dialogQueue.getState()) dialog.answer(false);
  const names = Array.from(failed.values(), ({ write }) => nameOf(write.still.sourcePath)).join(', ');
  return askWhileSaving({
    text: (t) => t('edit.confirm.closeUnsaved', { names }),
    action: 'edit.closeUnsaved',
    otherAction: 'metadata.retry',
    isIrreversible: true,
  });
}

/** Answers false when something else is stored than what the write replaces. */
function send(write: EditWrite, replaces: EditPayload | null | undefined): Promise<boolean> {
  const { still, payload, isReset, changedAt, makePictures } = write;
  const filePath = still.path;
  const change = { isReset, replaces, changedAt };
  if (!payload) return removeStoredEdit(filePath, change);
  const afterSave = () => useFileStore.getState().addEditedFilePath(filePath);
  return persistedEditState.save({
    filePath,
    ...change,
    payload,
    afterSave,
    syncArtifacts: makePictures,
    deferArtifacts: true,
  });
}

/** Resolves as soon as the record is deleted. Its pictures may go later, after a job that is still making them. */
export function removeStoredEdit(
  filePath: string,
  removal: { isReset?: boolean; replaces?: EditPayload | null | undefined; changedAt?: number | undefined },
): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const afterClear = () => {
      useFileStore.getState().removeEditedFilePath(filePath);
      resolve(true);
    };
    persistedEditState.clear({ filePath, ...removal, afterClear }).then(resolve, (error) => {
      console.warn('[EditMode] the edit or its pictures could not be removed:', filePath, error);
      reject(error);
    });
  });
}

/** Whether the last edit of a still is stored, once its write has ended. */
export const endOfWrites = async (path: string): Promise<boolean> =>
  underWay.get(path)?.isDone ?? !failed.has(path);

/** The same, after another try if the last one has failed. */
export function endOfWritesOrRetry(path: string): Promise<boolean> {
  const last = failed.get(path);
  return last ? writeEdit(last.write, last.base) : endOfWrites(path);
}

export const endOfAllWrites = () => Promise.all([...underWay.keys()].map(endOfWrites));

/** Forgets an edit that could not be written. It is lost unless the caller saves it. */
export function takeFailedWrite(path: string): PendingWrite | undefined {
  const write = failed.get(path);
  failed.delete(path);
  return write;
}
