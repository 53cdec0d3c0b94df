/** What a phone learns of the library. Only stills are offered. */
import type { CustomTagSettings } from '../library/customTags.ts';
import type { AfPoint } from '../metadata/fileMetadata.ts';
import type { UiState } from '../settings/uiState.ts';
import type { RemoteFilterOptions, RemoteLibraryFilter, RemoteShotExifCandidates } from './filters.ts';

/** The name under which a file travels. It tells nothing of the file's path. */
export type RemoteFileId = string;

/** Stands for the whole library wherever a folder is named. */
export const REMOTE_ALL_FOLDERS = '__all';

export const REMOTE_SORT_KEYS = [
  'date-desc',
  'date-asc',
  'name-asc',
  'name-desc',
  'size-desc',
  'size-asc',
] as const;
export type RemoteSortKey = (typeof REMOTE_SORT_KEYS)[number];
export const REMOTE_DEFAULT_SORT: RemoteSortKey = 'date-desc';

export const normalizeSortKey = (value: unknown): RemoteSortKey =>
  REMOTE_SORT_KEYS.find((key) => key === value) ?? REMOTE_DEFAULT_SORT;

/** A row of the folder list, in which each folder is followed by those below it. */
export interface RemoteFolderEntry {
  path: string;
  name: string;
  label: string | null;
  /** Of a root: its folder's name when it has a label, else where it lies. */
  secondaryName: string | null;
  parentPath: string | null;
  depth: number;
  hasChildren: boolean;
  /** The stills in it and below it. */
  count: number;
  kind: 'all' | 'root' | 'subdir';
}

export interface RemoteThumbMeta {
  /** EXIF orientation, 1 to 8. */
  orientation: number | null;
  /** Whether the thumbnail's pixels are upright already; null when that is not recorded. */
  preRotated: boolean | null;
}

/** What a file does not have is left out. */
export interface RemoteFileItem extends RemoteThumbMeta {
  id: RemoteFileId;
  name: string;
  extension: string;
  codecType: string;
  mediaType: 'still';
  mtime: number;
  fileSize: number;
  hasEdit?: true;
  rating?: number;
  colorLabel?: number;
  customTagIds?: string[];
}

export const REMOTE_PREVIEW_SETTING_KEYS = [
  'initialPreviewZoom',
  'initialPreviewZoomMode',
  'initialPreviewZoomPercent',
  'centerOnAfPoint',
  'previewImageMode',
  'remoteOpenMode',
  'invertEditWheelDirection',
] as const satisfies (keyof UiState)[];
export type RemotePreviewSettings = Pick<UiState, (typeof REMOTE_PREVIEW_SETTING_KEYS)[number]>;

export interface RemoteFilterAnswer {
  activeFolder: string;
  customTagSettings: CustomTagSettings;
  filters: RemoteLibraryFilter;
  filterOptions: RemoteFilterOptions;
  shotExifCandidates: RemoteShotExifCandidates;
  filteredCount: number;
  /** The folder's stills before filtering. */
  totalCount: number;
}

export interface RemoteLibraryListing extends RemoteFilterAnswer {
  /** Of the whole library, whatever the filter. */
  folders: RemoteFolderEntry[];
  sort: RemoteSortKey;
  settings: RemotePreviewSettings;
  files: RemoteFileItem[];
}

export const REMOTE_EXIF_KEYS = [
  'creationTime',
  'cameraModel',
  'lensModel',
  'aperture',
  'exposureTime',
  'iso',
  'focalLength',
  'resolution',
] as const;

export type RemoteAfPoint = Pick<AfPoint, 'x' | 'y' | 'w' | 'h' | 'imgW' | 'imgH'> & { areaMode: string };

export interface RemoteFileMeta extends RemoteThumbMeta, Pick<RemoteFileItem, 'fileSize' | 'mtime'> {
  ok: true;
  rating: number;
  colorLabel: number;
  customTagIds: string[];
  exif: Record<(typeof REMOTE_EXIF_KEYS)[number], string | null>;
  afPoint: RemoteAfPoint | null;
}
