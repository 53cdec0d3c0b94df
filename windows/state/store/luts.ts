import type { FileLutMap } from '../../../common/library/libraryLoad.ts';
import { type DisplayFileEntry, isLogFile } from '../list/index.ts';
import { PathMap } from '../pathMap.ts';
import type { FileStore } from './fileStore.ts';
import type { Slice } from './slice.ts';

export interface Luts {
  globalLut: string | null;
  /** Whether this window applies the global LUT. */
  globalLutEnabled: boolean;
  fileLuts: PathMap<string>;
  /** Registered folders of LUT files. */
  lutFolders: readonly string[];
  hasDavinciLut: boolean;

  setGlobalLut: (lutPath: string | null) => void;
  setGlobalLutEnabled: (isEnabled: boolean) => void;
  setFileLut: (filePaths: readonly string[], lutPath: string | null) => void;
  replaceFileLuts: (fileLuts: FileLutMap) => void;
  setLutFolders: (lutFolders: readonly string[], davinciFolders: readonly string[]) => void;
}

export const luts: Slice<Luts> = (set, get) => ({
  globalLut: null,
  globalLutEnabled: true,
  fileLuts: new PathMap(),
  lutFolders: [],
  hasDavinciLut: false,

  setGlobalLut(globalLut) {
    set({ globalLut, globalLutEnabled: Boolean(globalLut) });
    get().saveShown(window.vexaAPI.saveGlobalLut(globalLut));
  },
  setGlobalLutEnabled: (globalLutEnabled) => set({ globalLutEnabled }),
  setFileLut(filePaths, lutPath) {
    set(({ fileLuts }) => ({
      fileLuts: lutPath
        ? fileLuts.with(filePaths.map((filePath) => [filePath, lutPath]))
        : fileLuts.without(filePaths),
    }));
    get().saveShown(
      lutPath
        ? window.vexaAPI.saveFileLuts(Object.fromEntries(filePaths.map((filePath) => [filePath, lutPath])))
        : window.vexaAPI.saveFileLuts({}, filePaths),
    );
  },
  replaceFileLuts: (fileLuts) => get().showSent({ fileLuts: PathMap.of(Object.entries(fileLuts)) }),
  setLutFolders: (lutFolders, davinciFolders) =>
    set({
      lutFolders,
      hasDavinciLut: lutFolders.some((folder) =>
        davinciFolders.some((davinci) => folder.startsWith(davinci)),
      ),
    }),
});

type LutRule = Pick<FileStore, 'fileLuts' | 'globalLut' | 'globalLutEnabled' | 'fileMetadataMap'>;

/** A file's own LUT, else the global one when the clip was recorded for it. A variant has that of its source. */
export function effectiveLutPath(state: LutRule, file: DisplayFileEntry): string | null {
  const sourcePath = file.editVariant?.originalFilePath ?? file.filePath;
  const own = state.fileLuts.get(sourcePath);
  if (own) return own;
  if (!state.globalLut || !state.globalLutEnabled) return null;
  return isLogFile(file, state.fileMetadataMap.get(sourcePath)) ? state.globalLut : null;
}
