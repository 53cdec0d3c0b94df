import type { FileLutMap } from '../../common/library/libraryLoad.ts';
import { event, request } from './kinds.ts';

export const lutAssignments = {
  saveGlobalLut: request<[lutPath: string | null], void>('save-global-lut'),
  /** Gives these files a LUT, and takes it from those in `takenBack`. All others keep theirs. */
  saveFileLuts: request<[given: FileLutMap, takenBack?: readonly string[]], void>('save-file-luts'),
  getFileLuts: request<[], FileLutMap>('get-file-luts'),

  onFileLutsUpdated: event<{ fileLuts: FileLutMap }>('file-luts:updated'),
};
