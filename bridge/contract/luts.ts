/*
 * Declares the requests that list LUTs, read one as text and manage the folders that hold them.
 * `readLutFile` and `addLutFolder` may answer null, so check before using the text or path.
 */
import type { LutEntry } from '../../common/video/lutEntry.ts';
import { request } from './kinds.ts';

export const luts = {
  scanLuts: request<[], LutEntry[]>('scan-luts'),
  readLutFile: request<[lutPath: string], string | null>('read-lut-file'),
  getLutFolders: request<[], string[]>('get-lut-folders'),
  /** Lets the user choose a folder when none is given. */
  addLutFolder: request<[folderPath?: string], string | null>('add-lut-folder'),
  removeLutFolder: request<[folderPath: string], void>('remove-lut-folder'),
  getDavinciLutPaths: request<[], string[]>('get-davinci-lut-paths'),
  isDavinciLut: request<[lutPath: string], boolean>('is-davinci-lut'),
};
