import type { FileLutMap } from '../../common/library/libraryLoad.ts';
import { event, request } from './kinds.ts';

export const lutAssignments = {
  saveGlobalLut: request<[lutPath: string | null], void>('save-global-lut'),
  saveFileLuts: request<[fileLuts: FileLutMap], void>('save-file-luts'),
  getFileLuts: request<[], FileLutMap>('get-file-luts'),

  onFileLutsUpdated: event<{ fileLuts: FileLutMap }>('file-luts:updated'),
};
