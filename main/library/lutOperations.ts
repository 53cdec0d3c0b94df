import { broadcastExceptSender, handle } from '../../bridge/main/index.ts';
import { setSetting } from '../store/index.ts';
import { getFileLuts, saveFileLuts } from './fileLuts.ts';

/** Which LUT applies to which file. */
export function registerLutOperations(): void {
  handle('saveGlobalLut', (_sender, lutPath) => setSetting('globalLut', lutPath ?? ''));
  handle('getFileLuts', getFileLuts);
  handle('saveFileLuts', (sender, fileLuts) => {
    saveFileLuts(fileLuts);
    broadcastExceptSender(sender, 'onFileLutsUpdated', { fileLuts });
  });
}
