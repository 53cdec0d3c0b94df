import { sumBy } from 'es-toolkit';
import { createMemoizer, haveSameItems } from '../../../common/base/memoize.ts';
import { folderOf } from '../../../common/base/paths.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { matchesAcquisitionFilter } from './activeFilters.ts';
import type { FileListInputs, MetadataStatus } from './fileListInputs.ts';
import { findRootFolder } from './folderPaths.ts';
import type { Lookup } from './lookup.ts';
import { metadataStateOf } from './metadataState.ts';

/** The number of files in total and in each metadata state. */
export type MetadataProgressSummary = Readonly<Record<'total' | 'loaded' | MetadataStatus, number>>;

type Lookups = Pick<
  FileListInputs,
  'fileMetadataMap' | 'metadataStatusMap' | 'thumbPathMap' | 'acquisitionStatusMap'
>;
type ProgressInputs = Pick<FileListInputs, 'files'> & Lookups & { currentFolders: readonly string[] };

const NONE: MetadataProgressSummary = { total: 0, loaded: 0, pending: 0, noData: 0 };

/** The files of one directory that can be reached. */
interface Directory {
  /** The path of any of the files, by which the root folder is found. */
  filePath: string;
  files: readonly FileEntry[];
}

const directories = createMemoizer<Directory[]>();
const progress = createMemoizer<ReadonlyMap<string, MetadataProgressSummary>>();
const overall = createMemoizer<MetadataProgressSummary>();
const summaries = createDirectoryMemoizer<MetadataProgressSummary>();
const missingCounts = createDirectoryMemoizer<number>();

/** The metadata progress of each root folder. Files that can't be reached don't count. */
export function getMetadataFolderProgress(
  state: ProgressInputs,
): ReadonlyMap<string, MetadataProgressSummary> {
  const { files, currentFolders, fileMetadataMap, metadataStatusMap, thumbPathMap, acquisitionStatusMap } =
    state;
  return progress(
    [files, currentFolders, fileMetadataMap, metadataStatusMap, thumbPathMap, acquisitionStatusMap],
    () => {
      const byRoot = new Map(currentFolders.map((folder) => [folder, NONE]));
      for (const directory of directories([files], () => directoriesOf(files))) {
        const root = findRootFolder(directory.filePath, currentFolders);
        if (root !== null) byRoot.set(root, sum(byRoot.get(root) ?? NONE, summaryOf(directory, state)));
      }
      return byRoot;
    },
  );
}

/** The metadata progress of all root folders together. */
export function getMetadataOverallProgress(state: ProgressInputs): MetadataProgressSummary {
  const folders = getMetadataFolderProgress(state);
  return overall([folders], () => [...folders.values()].reduce(sum, NONE));
}

/** How many files lack metadata, a thumbnail or a scrub strip. */
export function getMissingCount({ files, fileMetadataMap, acquisitionStatusMap }: ProgressInputs): number {
  const isMissing = matchesAcquisitionFilter(acquisitionStatusMap);
  return sumBy(
    directories([files], () => directoriesOf(files)),
    (directory) =>
      missingCounts(
        directory,
        [fileMetadataMap, acquisitionStatusMap],
        () => directory.files.filter((file) => isMissing(file, fileMetadataMap.get(file.filePath))).length,
      ),
  );
}

function directoriesOf(files: readonly FileEntry[]): Directory[] {
  const reachable = files.filter(({ isOffline }) => !isOffline);
  const groups = Map.groupBy(reachable, ({ filePath }) => folderOf(filePath));
  return [...groups.values()].flatMap((files) => (files[0] ? { filePath: files[0].filePath, files } : []));
}

/** While metadata is read, it changes in few directories at a time: the others are not counted again. */
function createDirectoryMemoizer<Result>() {
  const counted = new WeakMap<Directory, { from: readonly unknown[]; result: Result }>();
  return (directory: Directory, lookups: readonly Lookup<unknown>[], count: () => Result): Result => {
    const from = lookups.map((lookup) => (lookup.folderOf ? lookup.folderOf(directory.filePath) : lookup));
    const known = counted.get(directory);
    if (known && haveSameItems(known.from, from)) return known.result;
    const result = count();
    counted.set(directory, { from, result });
    return result;
  };
}

function summaryOf(directory: Directory, lookups: Lookups): MetadataProgressSummary {
  const { fileMetadataMap, metadataStatusMap, thumbPathMap, acquisitionStatusMap } = lookups;
  return summaries(
    directory,
    [fileMetadataMap, metadataStatusMap, thumbPathMap, acquisitionStatusMap],
    () => {
      const summary = { ...NONE, total: directory.files.length };
      for (const { filePath } of directory.files) {
        const metadata = fileMetadataMap.get(filePath);
        const status = metadataStatusMap.get(filePath);
        summary[
          metadataStateOf(metadata, status, thumbPathMap.get(filePath), acquisitionStatusMap.get(filePath))
        ]++;
      }
      return summary;
    },
  );
}

function sum(one: MetadataProgressSummary, other: MetadataProgressSummary): MetadataProgressSummary {
  return {
    total: one.total + other.total,
    loaded: one.loaded + other.loaded,
    pending: one.pending + other.pending,
    noData: one.noData + other.noData,
  };
}
