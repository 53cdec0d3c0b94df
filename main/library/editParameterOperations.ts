import { broadcastExceptSender, handle } from '../../bridge/main/index.ts';
import { isSamePayload } from '../../common/edit/editParams.ts';
import { forgetPhoneEdits, noteStoredByWorker } from '../remote/index.ts';
import {
  deleteEditParams,
  getAllEditParamPaths,
  getEditParams,
  pathOfRecords,
  setEditParams,
} from '../store/index.ts';

/** The stored edits of files and variants. */
export function registerEditParamsIPC(): void {
  handle('editParamsListPaths', getAllEditParamPaths);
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
