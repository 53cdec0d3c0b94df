import { broadcastExceptSender, handle } from '../../bridge/main/index.ts';
import { deleteEditParams, getAllEditParamPaths, getEditParams, setEditParams } from '../store/index.ts';

/** The stored edits of files and variants. */
export function registerEditParamsIPC(): void {
  handle('editParamsListPaths', getAllEditParamPaths);
  handle('editParamsGet', (_sender, filePath) => getEditParams(filePath));
  handle('editParamsSet', (sender, filePath, paramsJson, cropJson) => {
    setEditParams(filePath, paramsJson, cropJson);
    broadcastExceptSender(sender, 'onEditParamsUpdated', { filePath, deleted: false });
  });
  handle('editParamsDelete', (sender, filePath) => {
    deleteEditParams(filePath);
    broadcastExceptSender(sender, 'onEditParamsUpdated', { filePath, deleted: true });
  });
}
