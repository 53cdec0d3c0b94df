import { setImmediate as nextTurn } from 'node:timers/promises';
import { chunk } from 'es-toolkit';
import { broadcastExceptSender, handle } from '../../bridge/main/index.ts';
import type { RawSettings } from '../../common/decoding/rawSettings.ts';
import { type EditParamsRow, isSamePayload } from '../../common/edit/editParams.ts';
import { isLegacyDefaultLikeEditRow } from '../../common/edit/storedEdit.ts';
import { forgetPhoneEdits, noteStoredByWorker } from '../remote/index.ts';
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
  handle('editParamsSet', (sender, openPath, paramsJson, cropJson, replaces) => {
    const filePath = pathOfRecords(openPath);
    if (replaces !== undefined && !isSamePayload(replaces, getEditParams(filePath))) return false;
    setEditParams(filePath, paramsJson, cropJson);
    if (sender.kind === 'remote-edit-worker') noteStoredByWorker(filePath);
    broadcastExceptSender(sender, 'onEditParamsUpdated', { filePath, deleted: false });
    return true;
  });
  handle('editParamsDelete', (sender, openPath, isReset, replaces) => {
    const filePath = pathOfRecords(openPath);
    if (replaces !== undefined && !isSamePayload(replaces, getEditParams(filePath))) return false;
    deleteEditParams(filePath);
    // The hidden editor removes one only because a phone has asked for it, and knows what comes after that.
    if (sender.kind === 'remote-edit-worker') noteStoredByWorker(filePath);
    else if (isReset) forgetPhoneEdits(filePath);
    broadcastExceptSender(sender, 'onEditParamsUpdated', { filePath, deleted: true, isReset });
    return true;
  });
}

/** Edits with masks are large, and windows that start wait for other answers too. */
async function findEmptyEdits(rawSettings: RawSettings): Promise<EditParamsRow[]> {
  const empty: EditParamsRow[] = [];
  for (const filePaths of chunk(getAllEditParamPaths(), EDITS_PER_TURN)) {
    const rows = filePaths.flatMap((filePath) => getEditParams(filePath) ?? []);
    empty.push(...rows.filter((row) => isLegacyDefaultLikeEditRow(row, rawSettings)));
    await nextTurn();
  }
  return empty;
}
