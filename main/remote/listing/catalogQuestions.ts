// The questions that phones ask about all photos. `askCatalog` has a thread answer them, and adds their first argument,
// `changes`. The thread keeps the stills that it has read until the library changes.
import { memoize, partition } from 'es-toolkit';
import { hasPathPrefix } from '../../../common/base/paths.ts';
import { normalizeRemoteFilters } from '../../../common/remote/filters.ts';
import {
  normalizeSortKey,
  REMOTE_ALL_FOLDERS,
  REMOTE_DEFAULT_SORT,
  type RemoteFileId,
  type RemoteFileItem,
  type RemoteFilterAnswer,
  type RemoteSortKey,
} from '../../../common/remote/library.ts';
import {
  getCustomTagSettings,
  getFolderLabels,
  getListedPaths,
  getPersistedFolders,
  withLibraryForReading,
} from '../../store/index.ts';
import { filterStills } from './filterStills.ts';
import { buildRemoteFolders, countByDirectory } from './folders.ts';
import { createStillFinder, fileIdOf, readStills, refreshMarks, STILL_ORDERS, type Still } from './stills.ts';

/** As a phone has sent it. */
export type ListingQuery = Partial<Record<'folder' | 'sort' | 'filters', string>>;

/** How many changes there have been: to the files, and to anything in the library. */
export type Changes = Record<'files' | 'all', number>;

const idsByPath = new Map<string, RemoteFileId>();
const pathsById = new Map<RemoteFileId, string>();

export const catalogQuestions = {
  /** The first files come as records with their paths, since the main process adds to them. The others come as JSON. */
  listing(changes: Changes, query: ListingQuery, firstCount: number) {
    const { folders, sorted } = libraryAt(changes);
    const sort = normalizeSortKey(query.sort);
    const { kept, answer } = filterFolder(changes, sorted(sort), query);
    return {
      head: { folders, sort, ...answer },
      first: kept.slice(0, firstCount).map((still) => ({ filePath: still.filePath, item: itemOf(still) })),
      others: new TextEncoder().encode(JSON.stringify(kept.slice(firstCount).map(itemOf))),
    };
  },

  filterOptions: (changes: Changes, query: ListingQuery) =>
    filterFolder(changes, libraryAt(changes).stills, query).answer,

  /** Prepares the next listing, so that it is answered sooner. */
  readAhead(changes: Changes): void {
    for (const { filePath } of libraryAt(changes).sorted(REMOTE_DEFAULT_SORT)) idOf(filePath);
  },

  /** Names that begin with "_" come last. */
  newestPaths(changes: Changes, count: number): string[] {
    const groups = partition(
      libraryAt(changes).sorted(REMOTE_DEFAULT_SORT),
      ({ name }) => !name.startsWith('_'),
    );
    return groups
      .flat()
      .slice(0, count)
      .map(({ filePath }) => filePath);
  },

  pathsOf(changes: Changes, ids: RemoteFileId[]): (string | undefined)[] {
    if (!ids.every((id) => pathsById.has(id))) rebuildFileIdMap(changes);
    return ids.map((id) => pathsById.get(id));
  },
};

function untilChanged<Result>(kind: keyof Changes, read: (changes: Changes) => Result) {
  let last: { count: number; result: Result } | undefined;
  return (changes: Changes): Result => {
    if (last?.count !== changes[kind]) last = { count: changes[kind], result: read(changes) };
    return last.result;
  };
}

const filesAt = untilChanged('files', () => {
  const stills = readStills();
  return {
    stills,
    findStill: createStillFinder(stills),
    directories: countByDirectory(stills),
    sorted: memoize((sort: RemoteSortKey) => stills.toSorted(STILL_ORDERS[sort])),
  };
});

const libraryAt = untilChanged('all', (changes) =>
  withLibraryForReading(() => {
    const { stills, findStill, directories, sorted } = filesAt(changes);
    refreshMarks(stills, findStill);
    const roots = getPersistedFolders().map(({ folderPath }) => folderPath);
    const folders = buildRemoteFolders(directories, roots, getFolderLabels());
    return { stills, sorted, folders, customTagSettings: getCustomTagSettings() };
  }),
);

const rebuildFileIdMap = untilChanged('files', () => withLibraryForReading(getListedPaths).forEach(idOf));

function idOf(filePath: string): RemoteFileId {
  let id = idsByPath.get(filePath);
  if (id === undefined) {
    id = fileIdOf(filePath);
    idsByPath.set(filePath, id);
    pathsById.set(id, filePath);
  }
  return id;
}

/** A folder that is not in the list stands for the whole library. */
function filterFolder(changes: Changes, stills: readonly Still[], query: ListingQuery) {
  const { folders, customTagSettings } = libraryAt(changes);
  const activeFolder = folders.find(({ path }) => path === query.folder)?.path ?? REMOTE_ALL_FOLDERS;
  const inFolder =
    activeFolder === REMOTE_ALL_FOLDERS
      ? stills
      : stills.filter(({ filePath }) => hasPathPrefix(filePath, activeFolder));
  const filters = normalizeRemoteFilters(query.filters);
  const { kept, ...options } = filterStills(inFolder, filters, customTagSettings);
  const counts = { filteredCount: kept.length, totalCount: inFolder.length };
  const answer: RemoteFilterAnswer = { activeFolder, customTagSettings, filters, ...options, ...counts };
  return { kept, answer };
}

function itemOf(still: Still): RemoteFileItem {
  const { name, extension, codecType, mtime, fileSize, orientation, preRotated } = still;
  const id = idOf(still.filePath);
  const item: RemoteFileItem = {
    id,
    name,
    extension,
    codecType,
    mediaType: 'still',
    mtime,
    fileSize,
    orientation,
    preRotated,
  };
  if (still.hasEdit) item.hasEdit = true;
  if (still.rating > 0) item.rating = still.rating;
  if (still.colorLabel > 0) item.colorLabel = still.colorLabel;
  if (still.tagIds.length > 0) item.customTagIds = [...still.tagIds];
  return item;
}
