import { mapKeys } from 'es-toolkit';
import { broadcastExceptSender, handle } from '../../bridge/main/index.ts';
import { syncFileLutsToICloud } from '../icloud/index.ts';
import { getFileLuts, pathOfRecords, saveFileLuts, setSetting } from '../store/index.ts';

/** Which LUT applies to which file. */
export function registerLutOperations(): void {
  handle('saveGlobalLut', (_sender, lutPath) => setSetting('globalLut', lutPath ?? ''));
  handle('getFileLuts', getFileLuts);
  handle('saveFileLuts', (sender, given, takenBack) => {
    const fileLuts = saveFileLuts(
      mapKeys(given, (_lut, filePath) => pathOfRecords(filePath)),
      takenBack?.map(pathOfRecords),
    );
    void syncFileLutsToICloud(fileLuts);
    broadcastExceptSender(sender, 'onFileLutsUpdated', { fileLuts });
  });
}
