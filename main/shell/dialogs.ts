// The system's dialogs for files and folders, over the window that the user is in. They answer null when cancelled.
import { BrowserWindow, dialog, type OpenDialogOptions } from 'electron';
import { spelledAsOnDisk } from '../files/index.ts';
import type { ChooseFile, ChooseTarget } from '../metadata/index.ts';
import type { ChooseFolders } from '../scan/index.ts';

export const chooseFolders: ChooseFolders = (title) =>
  chooseExisting({ title, properties: ['openDirectory', 'multiSelections'] });

export const chooseFolder = async (title: string) =>
  (await chooseExisting({ title, properties: ['openDirectory'] }))?.[0] ?? null;

/** Pictures may lie inside what macOS shows as a single package. */
export const chooseCardFolder = async (title: string) =>
  (await chooseExisting({ title, properties: ['openDirectory', 'treatPackageAsDirectory'] }))?.[0] ?? null;

export const chooseFile: ChooseFile = async (kind) =>
  (await chooseExisting({ filters: [kind], properties: ['openFile'] }))?.[0] ?? null;

export const chooseTarget: ChooseTarget = async ({ title, fileName, kind }) => {
  const options = { title, defaultPath: fileName, filters: [kind] };
  const window = BrowserWindow.getFocusedWindow();
  const { filePath } = await (window
    ? dialog.showSaveDialog(window, options)
    : dialog.showSaveDialog(options));
  return filePath || null;
};

async function chooseExisting(options: OpenDialogOptions): Promise<string[] | null> {
  const window = BrowserWindow.getFocusedWindow();
  const { filePaths } = await (window
    ? dialog.showOpenDialog(window, options)
    : dialog.showOpenDialog(options));
  return filePaths.length > 0 ? Promise.all(filePaths.map(spelledAsOnDisk)) : null;
}
