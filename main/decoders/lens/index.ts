/**
 * The lens database: which lens took a shot, and how to correct it. The helper program `lensDatabase` reads it: the
 * user's own copy, or else the one that comes with the application.
 */
import { handle } from '../../../bridge/main/index.ts';
import { getLensfunDbStatus, importLensfunDb, resetLensfunDb } from './databaseFolder.ts';
import { probeLens, resolveLens } from './lookUpLens.ts';

export function registerLensOperations(): void {
  handle('editmodeLensfunProbe', (_sender, shot) => probeLens(shot));
  handle('editmodeLensfunResolve', (_sender, shot) => resolveLens(shot));
  handle('rawGetLensfunDbStatus', () => getLensfunDbStatus());
  handle('rawImportLensfunDb', (_sender, sourcePath) => importLensfunDb(sourcePath));
  handle('rawResetLensfunDb', () => resetLensfunDb());
}
