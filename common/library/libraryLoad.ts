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

/** What belongs to the library as a whole. Maps go by file path, those of marks by display path. */
export interface LibraryRecords {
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

/** What every load of the library carries. */
export interface LibraryLoad extends LibraryRecords {
  /** Root folders in the user's order. */
  folders: string[];
  files: FileEntry[];
  thumbPathMap: Record<string, string>;
  scrubReadyMap: Record<string, true>;
}

/** The library with all metadata, and the root folders that have changed since their last scan. */
export interface PersistedState extends LibraryLoad {
  metadataMap: Record<string, FileMetadata>;
  foldersNeedingScan: string[];
}
