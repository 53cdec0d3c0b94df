import type { CustomTagSettings } from '../../../common/library/customTags.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { UiState } from '../../../common/settings/uiState.ts';
import type { FilterState } from './filterState.ts';
import type { Lookup, PathSet } from './lookup.ts';

/** Whether a file's metadata is still awaited or could not be read. Files whose metadata is there have no status. */
export type MetadataStatus = 'pending' | 'noData';

/** What has been made of a file for the grid. */
export interface AcquisitionStatus {
  thumbnailReady: boolean;
  /** Set while the last try to make one has failed. */
  thumbnailFailed?: true;
  /** "notApplicable" for stills and RAW clips. */
  scrubStatus: 'ready' | 'missing' | 'notApplicable';
  /** The file that the scrub strip is made from. */
  scrubSourcePath: string | null;
}

/** What the file list is made from. The window's store is one. */
export interface FileListInputs extends Pick<UiState, 'sortBy' | 'sortOrder' | 'activeFolder' | 'mediaMode'> {
  files: readonly FileEntry[];
  filters: FilterState;
  fileMetadataMap: Lookup<FileMetadata>;
  metadataStatusMap: Lookup<MetadataStatus>;
  acquisitionStatusMap: Lookup<AcquisitionStatus>;
  /** Thumbnail files. */
  thumbPathMap: Lookup<string>;
  fileRatings: Lookup<number>;
  /** The ratings that files are sorted by. They lack the stars that the user has just given to the selected files. */
  settledRatings: Lookup<number>;
  fileColorLabels: Lookup<number>;
  /** Tag ids. */
  fileCustomTags: Lookup<readonly string[]>;
  customTagSettings: CustomTagSettings;
  /** LUT files. */
  fileLuts: Lookup<string>;
  critiquedFilePaths: PathSet;
  editedFilePaths: PathSet;
  gpxFilePaths: PathSet;
}
