import type { EditVariant } from '../edit/editVariant.ts';
import type { FileMetadata } from '../metadata/fileMetadata.ts';
import type { UiState } from '../settings/uiState.ts';
import type { CustomTagSettings } from './customTags.ts';
import type { FileEntry } from './mediaFile.ts';
import type { AutoStackOverride, MediaStack } from './mediaStack.ts';

/** LUT by file path. */
export type FileLutMap = Record<string, string>;

/** The user's names for root folders, by folder path. */
export type FolderLabelMap = Record<string, string>;

/** What every load of the library carries. Maps go by file path, those of marks by display path. */
export interface LibraryLoad {
  /** Root folders in the user's order. */
  folders: string[];
  files: FileEntry[];
  thumbPathMap: Record<string, string>;
  scrubReadyMap: Record<string, true>;
  uiState: UiState;
  ratings: Record<string, number>;
  colorLabels: Record<string, number>;
  customTagSettings: CustomTagSettings;
  /** Tag ids. */
  customTags: Record<string, string[]>;
  globalLut: string | null;
  fileLuts: FileLutMap;
  mediaStacks: MediaStack[];
  mediaAutoStackOverrides: AutoStackOverride[];
  editVariants: EditVariant[];
}

/** The library with all metadata, and the root folders that have changed since their last scan. */
export interface PersistedState extends LibraryLoad {
  metadataMap: Record<string, FileMetadata>;
  foldersNeedingScan: string[];
}
