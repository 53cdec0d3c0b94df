import { type CustomTagSettings, normalizeCustomTagSettings } from '../../common/library/customTags.ts';
import { type RemoteLibraryFilter, remoteFiltersActive } from '../../common/remote/filters.ts';
import type {
  RemoteFileId,
  RemoteFileItem,
  RemoteFilterAnswer,
  RemoteFolderEntry,
  RemotePreviewSettings,
  RemoteSortKey,
} from '../../common/remote/library.ts';
import { preferences } from '../page/preferences.ts';
import { screen } from '../page/screen.ts';
import { createState, update } from '../page/state.ts';

interface LibraryState {
  isLoaded: boolean;
  folders: readonly RemoteFolderEntry[];
  files: readonly RemoteFileItem[];
  activeFolder: string;
  sortKey: RemoteSortKey;
  activeFilters: RemoteLibraryFilter;
  /** The counts and the choices that came with the list. */
  filterAnswer: RemoteFilterAnswer | null;
  customTagSettings: CustomTagSettings;
  remoteSettings: Pick<RemotePreviewSettings, 'remoteOpenMode' | 'invertEditWheelDirection'>;
  expandedFolders: readonly string[];
  /** How many of the files have a card. */
  visibleCount: number;
  gridSizeIndex: number;
  isSelecting: boolean;
  selectedIds: ReadonlySet<RemoteFileId>;
  /** The files whose thumbnails the desktop has most likely made anew. */
  outdatedIds: ReadonlySet<RemoteFileId>;
}

export const library = createState<LibraryState>({
  isLoaded: false,
  folders: [],
  files: [],
  activeFolder: preferences.folder.read(),
  sortKey: preferences.sort.read(),
  activeFilters: preferences.filters.read(),
  filterAnswer: null,
  customTagSettings: normalizeCustomTagSettings(null),
  remoteSettings: { remoteOpenMode: 'preview', invertEditWheelDirection: false },
  expandedFolders: preferences.expandedFolders.read(),
  visibleCount: 0,
  gridSizeIndex: preferences.gridSize.read(),
  isSelecting: false,
  selectedIds: new Set(),
  outdatedIds: new Set(),
});

export const PAGE_SIZE = 48;

export function libraryText(): string {
  const { files, filterAnswer } = library;
  if (filterAnswer && remoteFiltersActive(filterAnswer.filters)) {
    return `${files.length} / ${filterAnswer.totalCount} photos`;
  }
  return files.length > 0 ? `${files.length} photos` : 'Library';
}

type FileChange = (file: RemoteFileItem) => RemoteFileItem;

/** All changes of files since the page was opened. */
const changes: FileChange[] = [];

/** Writes into the files' list entries and into the shown file. */
export function syncRemoteFileState(fileIds: readonly RemoteFileId[], patch: Partial<RemoteFileItem>): void {
  const ids = new Set(fileIds);
  const patched: FileChange = (file) => (ids.has(file.id) ? { ...file, ...patch } : file);
  changes.push(patched);
  update(library, { files: library.files.map(patched) });
  update(screen, { file: screen.file && patched(screen.file) });
}

/**
 * To be called when the desktop is asked about files. What changes until it answers, such as a mark, is newer than the
 * answer. The returned function writes it into each file of the answer.
 */
export function noteChanges(): FileChange {
  const before = changes.length;
  return (answered) => changes.slice(before).reduce((file, change) => change(file), answered);
}

/** The desktop draws a thumbnail some time after it has stored an edit, and does not tell when. */
export function renewThumbnailSoon(fileId: RemoteFileId): void {
  // A file that counts as edited gets its thumbnail once more with the next listing. That is needed also when the edit
  // was removed.
  syncRemoteFileState([fileId], { hasEdit: true });
  for (const ms of [1500, 5000, 15_000, 45_000])
    setTimeout(() => update(library, { outdatedIds: new Set([fileId]) }), ms);
}

export function setExpandedFolders(expandedFolders: readonly string[]): void {
  update(library, { expandedFolders });
  preferences.expandedFolders.write(expandedFolders);
}

/** The paths above a folder, nearest first. */
export function ancestorsOf(path: string): string[] {
  const parent = library.folders.find((folder) => folder.path === path)?.parentPath;
  return parent ? [parent, ...ancestorsOf(parent)] : [];
}
