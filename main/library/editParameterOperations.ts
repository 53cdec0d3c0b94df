import { setImmediate as nextTurn } from 'node:timers/promises';
import { chunk } from 'es-toolkit';
import { broadcastExceptSender, handle, type Page, sendTo } from '../../bridge/main/index.ts';
import type { RawSettings } from '../../common/decoding/rawSettings.ts';
import { type EditParamsRow, type EditPayload, isSamePayload } from '../../common/edit/editParams.ts';
import { isLegacyDefaultLikeEditRow } from '../../common/edit/storedEdit.ts';
import { logMarks } from '../monitor/index.ts';
import {
  isWorkerPage,
  noteDeskEdit,
  noteStored,
  withNewerSliders,
  withPhoneEditsToCome,
} from '../remote/index.ts';
import {
  deleteEditParams,
  getAllEditParamPaths,
  getEditParams,
  pathOfRecords,
  setEditParams,
} from '../store/index.ts';

const EDITS_PER_TURN = 50;

/** The stored edits of files and variants. */
export function registerEditParamsIPC(): void {
  handle('editParamsListPaths', getAllEditParamPaths);
  handle('editParamsListEmpty', (_sender, rawSettings) => findEmptyEdits(rawSettings));
  handle('editParamsGet', (_sender, openPath) => getEditParams(pathOfRecords(openPath)));
  handle('editParamsSet', (sender, openPath, paramsJson, cropJson, replaces, changedAt, isReset) =>
    storeEdit(sender, openPath, { paramsJson, cropJson }, { replaces, isReset, changedAt }),
  );
  handle('editParamsDelete', (sender, openPath, isReset, replaces, changedAt) =>
    storeEdit(sender, openPath, null, { replaces, isReset, changedAt }),
  );
}

interface Circumstances {
  replaces: EditPayload | null | undefined;
  isReset?: boolean | undefined;
  changedAt: number | undefined;
}

/** Null removes the stored edit. */
function storeEdit(
  sender: Page,
  openPath: string,
  given: EditPayload | null,
  { replaces, isReset, changedAt }: Circumstances,
): boolean {
  const filePath = pathOfRecords(openPath);
  const before = getEditParams(filePath);
  if (replaces !== undefined && !isSamePayload(replaces, before)) return false;

  const isHiddenEditor = sender.kind === 'remote-edit-worker';
  // A hidden editor that was closed stores nothing more: what phones had asked of it is stored, or its successor does
  // it again.
  if (isHiddenEditor && !isWorkerPage(sender)) return false;
  const edit = isHiddenEditor
    ? withPhoneEditsToCome(filePath, given)
    : withNewerSliders(filePath, given, changedAt);
  if (edit) setEditParams(filePath, edit.paramsJson, edit.cropJson);
  else deleteEditParams(filePath);
  if (before && (isReset || !edit)) logDropped(filePath, sender, isReset);

  if (isHiddenEditor) noteStored(filePath);
  else noteDeskEdit(filePath, { before, edit, isReset, changedAt });
  broadcastExceptSender(sender, 'onEditParamsUpdated', {
    filePath,
    deleted: !edit,
    // A phone's reset may be days old, so editors keep what they have not saved yet.
    isReset: isReset && !isHiddenEditor,
  });
  if (edit !== given && !isHiddenEditor) sendTo(sender, 'onEditParamsUpdated', { filePath, deleted: false });
  return true;
}

function logDropped(filePath: string, { kind }: Page, isReset: boolean | undefined): void {
  const reason = isReset ? 'its edit was reset' : 'its edit changed nothing any more';
  logMarks('dropped', { photos: 1, from: filePath, why: `${reason} (${kind} window)` });
}

/** Reads a few edits at a time: those with masks are large, and windows that start wait for other answers too. */
async function findEmptyEdits(rawSettings: RawSettings): Promise<EditParamsRow[]> {
  const empty: EditParamsRow[] = [];
  for (const filePaths of chunk(getAllEditParamPaths(), EDITS_PER_TURN)) {
    const rows = filePaths.flatMap((filePath) => getEditParams(filePath) ?? []);
    empty.push(...rows.filter((row) => isLegacyDefaultLikeEditRow(row, rawSettings)));
    await nextTurn();
  }
  return empty;
}
