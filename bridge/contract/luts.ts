import type { DaVinciScriptResult } from '../../common/video/frameExtraction.ts';
import { request } from './kinds.ts';

export interface LutEntry {
  name: string;
  path: string;
  /** The group that menus show it in. */
  folder: string;
}

/** A clip for DaVinci Resolve, with a LUT that lies in its own folders. */
export interface ClipForDaVinci {
  filePath: string;
  lutPath?: string;
}

export const luts = {
  scanLuts: request<[], LutEntry[]>('scan-luts'),
  readLutFile: request<[lutPath: string], string | null>('read-lut-file'),
  getLutFolders: request<[], string[]>('get-lut-folders'),
  /** Lets the user choose a folder when none is given. */
  addLutFolder: request<[folderPath?: string], string | null>('add-lut-folder'),
  removeLutFolder: request<[folderPath: string], void>('remove-lut-folder'),
  getDavinciLutPaths: request<[], string[]>('get-davinci-lut-paths'),
  isDavinciLut: request<[lutPath: string], boolean>('is-davinci-lut'),
  sendToDaVinci: request<
    [files: ClipForDaVinci[]],
    DaVinciScriptResult<{ imported: number; lutApplied: number }>
  >('send-to-davinci'),
};
