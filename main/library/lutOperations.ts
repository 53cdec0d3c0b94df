import { broadcastExceptSender, handle } from '../../bridge/main/index.ts';
import { getFileLuts, saveFileLuts, setSetting } from '../store/index.ts';

/** Which LUT applies to which file. */
export function registerLutOperations(): void {
  handle('saveGlobalLut', (_sender, lutPath) => setSetting('globalLut', lutPath ?? ''));
  handle('getFileLuts', getFileLuts);
  handle('saveFileLuts', (sender, fileLuts) =>
    broadcastExceptSender(sender, 'onFileLutsUpdated', { fileLuts: saveFileLuts(fileLuts) }),
  );
}
