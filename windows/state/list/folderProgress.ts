import { sumBy } from 'es-toolkit';
import { createMemoizer } from '../../../common/base/memoize.ts';
import { folderOf } from '../../../common/base/paths.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { matchesAcquisitionFilter } from './activeFilters.ts';
import { createFolderMemoizer } from './byFolder.ts';
import type { FileListInputs, MetadataStatus } from './fileListInputs.ts';
import { findRootFolder } from './folderPaths.ts';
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
type Directory = readonly FileEntry[];

const directories = createMemoizer<Directory[]>();
const progress = createMemoizer<ReadonlyMap<string, MetadataProgressSummary>>();
const overall = createMemoizer<MetadataProgressSummary>();
const summaries = createFolderMemoizer<MetadataProgressSummary>();
const missingCounts = createFolderMemoizer<number>();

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
        const root = findRootFolder(directory[0]?.filePath ?? '', currentFolders);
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
        () => directory.filter((file) => isMissing(file, fileMetadataMap.get(file.filePath))).length,
      ),
  );
}

function directoriesOf(files: readonly FileEntry[]): Directory[] {
  const reachable = files.filter(({ isOffline }) => !isOffline);
  return [...Map.groupBy(reachable, ({ filePath }) => folderOf(filePath)).values()];
}

function summaryOf(directory: Directory, lookups: Lookups): MetadataProgressSummary {
  const { fileMetadataMap, metadataStatusMap, thumbPathMap, acquisitionStatusMap } = lookups;
  return summaries(
    directory,
    [fileMetadataMap, metadataStatusMap, thumbPathMap, acquisitionStatusMap],
    () => {
      const summary = { ...NONE, total: directory.length };
      for (const { filePath } of directory) {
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
