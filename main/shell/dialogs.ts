// The system's dialogs for files and folders, over the window that the user is in. They answer null when cancelled.
import path from 'node:path';
import { BrowserWindow, dialog, type OpenDialogOptions } from 'electron';
import { spelledAsOnDisk } from '../files/index.ts';
import type { ChooseFile, ChooseTarget } from '../metadata/index.ts';
import type { ChooseFolders } from '../scan/index.ts';
import { getSetting, setSetting } from '../store/index.ts';

/** What the user is asked for. */
type Purpose = 'library' | 'luts' | 'organize' | 'card' | 'gpx' | 'export' | 'application';

export const chooseFolders: ChooseFolders = (title) =>
  chooseExisting('library', { title, properties: ['openDirectory', 'createDirectory', 'multiSelections'] });

export const chooseFolderFor = (purpose: Purpose) => async (title: string) =>
  (await chooseExisting(purpose, { title, properties: ['openDirectory', 'createDirectory'] }))?.[0] ?? null;

/** Pictures may lie inside what macOS shows as a single package. */
export const chooseCardFolder = async (title: string) =>
  (await chooseExisting('card', { title, properties: ['openDirectory', 'treatPackageAsDirectory'] }))?.[0] ??
  null;

export const chooseFile: ChooseFile = async (kind) =>
  (await chooseExisting('gpx', { filters: [kind], properties: ['openFile'] }))?.[0] ?? null;

export const chooseTarget: ChooseTarget = async ({ title, fileName, kind }) => {
  const options = { title, defaultPath: fileName, filters: [kind] };
  const window = BrowserWindow.getFocusedWindow();
  const { filePath } = await (window
    ? dialog.showSaveDialog(window, options)
    : dialog.showSaveDialog(options));
  return filePath || null;
};

async function chooseExisting(purpose: Purpose, options: OpenDialogOptions): Promise<string[] | null> {
  const chosen = await showOpenDialog(purpose, options);
  return chosen.length > 0 ? Promise.all(chosen.map(spelledAsOnDisk)) : null;
}

/** Opens where the last dialog for that purpose was left: by itself, it would always begin at the downloads. */
export async function showOpenDialog(
  purpose: Purpose,
  options: OpenDialogOptions,
  window = BrowserWindow.getFocusedWindow(),
): Promise<string[]> {
  const setting = `lastFolder:${purpose}`;
  const placed = { defaultPath: getSetting(setting) || undefined, ...options };
  const { filePaths } = await (window
    ? dialog.showOpenDialog(window, placed)
    : dialog.showOpenDialog(placed));
  const [chosen] = filePaths;
  try {
    if (chosen) setSetting(setting, path.dirname(chosen));
  } catch (error) {
    // As on a full disk. What was chosen counts all the same.
    console.error("[dialogs] the folder can't be remembered:", error);
  }
  return filePaths;
}
