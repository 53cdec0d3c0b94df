import { broadcastExceptSender, handle } from '../../bridge/main/index.ts';
import { syncFileLutsToICloud } from '../icloud/index.ts';
import { getFileLuts, saveFileLuts, setSetting } from '../store/index.ts';

/** Which LUT applies to which file. */
export function registerLutOperations(): void {
  handle('saveGlobalLut', (_sender, lutPath) => setSetting('globalLut', lutPath ?? ''));
  handle('getFileLuts', getFileLuts);
  handle('saveFileLuts', (sender, given, takenBack) => {
    const fileLuts = saveFileLuts(given, takenBack);
    void syncFileLutsToICloud(fileLuts);
    broadcastExceptSender(sender, 'onFileLutsUpdated', { fileLuts });
  });
}
