/*
 * Answers requests about LUTs and the folders they lie in. No list is held here: each answer that
 * needs the folders reads the stored setting again.
 */
import { existsSync } from 'node:fs';
import { union, without } from 'es-toolkit';
import { handle } from '../../bridge/main/index.ts';
import { readLutFile, scanLutFolders } from '../../common/video/lutFiles.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import { getDavinciDefaultPaths, isDavinciLutPath } from './davinciFolders.ts';
import { getLutFolders, saveLutFolders } from './lutFolders.ts';

export function registerLutIPC(chooseFolder: (title: string) => Promise<string | null>): void {
  handle('getLutFolders', getLutFolders);
  handle('addLutFolder', async (_sender, given) => {
    const folder = given || (await chooseFolder(getCurrentMainMessages().dialog.chooseLutFolder));
    // The list is read only after the dialog has closed, so a change made meanwhile isn't lost.
    // `union` adds no folder twice. When the choice is null, nothing is saved.
    if (folder) saveLutFolders(union(getLutFolders(), [folder]));
    return folder;
  });
  handle('removeLutFolder', (_sender, folder) => saveLutFolders(without(getLutFolders(), folder)));
  handle('getDavinciLutPaths', () => getDavinciDefaultPaths().filter(existsSync));
  handle('isDavinciLut', (_sender, lutPath) => isDavinciLutPath(lutPath));
  handle('scanLuts', () => scanLutFolders(getLutFolders()));
  handle('readLutFile', (_sender, lutPath) => readLutFile(lutPath));
}
