import { broadcastExceptSender, handle } from '../../bridge/main/index.ts';
import { forgetPhoneEdits, noteStoredByWorker } from '../remote/index.ts';
import { deleteEditParams, getAllEditParamPaths, getEditParams, setEditParams } from '../store/index.ts';

/** The stored edits of files and variants. */
export function registerEditParamsIPC(): void {
  handle('editParamsListPaths', getAllEditParamPaths);
  handle('editParamsGet', (_sender, filePath) => getEditParams(filePath));
  handle('editParamsSet', (sender, filePath, paramsJson, cropJson) => {
    setEditParams(filePath, paramsJson, cropJson);
    if (sender.kind === 'remote-edit-worker') noteStoredByWorker(filePath);
    broadcastExceptSender(sender, 'onEditParamsUpdated', { filePath, deleted: false });
  });
  handle('editParamsDelete', (sender, filePath, isReset) => {
    deleteEditParams(filePath);
    // The hidden editor removes one only because a phone has asked for it, and knows what comes after that.
    if (sender.kind === 'remote-edit-worker') noteStoredByWorker(filePath);
    else if (isReset) forgetPhoneEdits(filePath);
    broadcastExceptSender(sender, 'onEditParamsUpdated', { filePath, deleted: true, isReset });
  });
}
