import type { FileLutMap } from '../../common/library/libraryLoad.ts';
import { event, request } from './kinds.ts';

export const lutAssignments = {
  saveGlobalLut: request<[lutPath: string | null], void>('save-global-lut'),
  /** Files that are not listed keep their LUT, unless they are named as taken back. */
  saveFileLuts: request<[fileLuts: FileLutMap, takenBack?: readonly string[]], void>('save-file-luts'),
  getFileLuts: request<[], FileLutMap>('get-file-luts'),

  onFileLutsUpdated: event<{ fileLuts: FileLutMap }>('file-luts:updated'),
};
