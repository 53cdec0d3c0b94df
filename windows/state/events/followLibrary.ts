import type { EditParamsUpdate } from '../../../bridge/contract/editParameters.ts';
import type { MetadataLoadedEvent } from '../../../bridge/contract/metadata.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { inBackground } from '../background.ts';
import { PathMap } from '../pathMap.ts';
import { withoutPaths, withPaths } from '../pathSet.ts';
import { endScan } from '../scans.ts';
import { onceLoaded } from '../startup/heldEvents.ts';
import type { ThumbnailReport } from '../store/fileReports.ts';
import { useFileStore } from '../store/fileStore.ts';
import { invalidateThumbnailCache, reloadThumbnails } from '../thumbnails/thumbnailUrls.ts';
import { collector } from './collector.ts';

const FOUND_FILES_MS = 150;
const THUMBNAILS_MS = 200;
const METADATA_MS = 100;
const EDITS_MS = 100;

const found = collector<FileEntry>(FOUND_FILES_MS, (files) => useFileStore.getState().addFiles(files));
const thumbnails = collector<ThumbnailReport>(THUMBNAILS_MS, (reports) => {
  useFileStore.getState().setThumbnails(reports);
  reloadThumbnails(reports.map(({ filePath }) => filePath));
});
const metadata = collector<MetadataLoadedEvent>(METADATA_MS, takeMetadata);
const edits = collector<EditParamsUpdate>(EDITS_MS, takeEdits);

/** Brings into the store what was reported until now. Reports are collected, so that it changes less often. */
export function takeCollected(): void {
  for (const reports of [found, thumbnails, metadata, edits]) reports.flush();
}

/** Keeps the store as the main process finds the library: its files, and what is made of them. Returns what ends it. */
export function followLibrary(): () => void {
  const { vexaAPI } = window;
  const { getState, setState } = useFileStore;

  const endings = [
    vexaAPI.onFilesFoundBatch(onceLoaded((files) => found.add(...files))),
    vexaAPI.onFilesRemovedBatch(
      onceLoaded((filePaths) => {
        takeCollected();
        getState().removeFiles(filePaths);
        // Another photograph may come to have the same name.
        invalidateThumbnailCache(filePaths);
      }),
    ),
    vexaAPI.onScanComplete(
      onceLoaded((scan) => {
        takeCollected();
        endScan(scan);
        getState().resolvePendingRecoveries(scan.folderPaths);
        // Nobody tells of the positions and critiques of files that have come back.
        void getState().refreshGpxFilePaths();
        void getState().refreshCritiquedFilePaths();
      }),
    ),
    vexaAPI.onScanWarning(
      onceLoaded((warning) => {
        console.warn('[scan-warning]', warning);
        getState().addScanWarning(warning);
      }),
    ),

    vexaAPI.onThumbnailGenerated(
      onceLoaded(({ filePath, success, thumbPath }) =>
        thumbnails.add({ filePath, thumbPath: success ? thumbPath : null }),
      ),
    ),
    vexaAPI.onThumbnailUpdated((_nothing, paths) => reloadThumbnails([paths].flat())),
    vexaAPI.onThumbnailBatchComplete(askForEmptyThumbnails),
    vexaAPI.onScrubGenerated(
      onceLoaded(({ filePath, status, scrubSourcePath }) =>
        getState().setScrubStatus(filePath, status, scrubSourcePath),
      ),
    ),
    vexaAPI.onMetadataLoaded(onceLoaded((report) => metadata.add(report))),
    vexaAPI.onBatchMetadataComplete(
      onceLoaded(() => {
        metadata.flush();
        getState().setMetadataProgress(1);
      }),
    ),

    vexaAPI.onEditParamsUpdated(onceLoaded((edit) => edits.add(edit))),

    vexaAPI.onVolumeStatusChanged(
      onceLoaded(({ folderPath, isOnline }) => {
        if (!isOnline) return getState().setFilesOfflineByFolder(folderPath);
        getState().setFilesOnlineByFolder(folderPath);
        askForEmptyThumbnails();
      }),
    ),
    vexaAPI.onFolderPathUpdated(
      onceLoaded((move) => {
        takeCollected();
        getState().moveFolder(move);
      }),
    ),
    vexaAPI.onRatingsSyncedFromCloud(
      onceLoaded(() => inBackground(vexaAPI.getAllRatings(), getState().replaceAllRatings)),
    ),
    vexaAPI.onFileLutsSyncedFromCloud(
      onceLoaded(() =>
        inBackground(vexaAPI.getFileLuts(), (fileLuts) =>
          setState({ fileLuts: PathMap.of(Object.entries(fileLuts)) }),
        ),
      ),
    ),
  ];
  return () => {
    for (const end of endings) end();
    takeCollected();
  };
}

function takeMetadata(reports: readonly MetadataLoadedEvent[]): void {
  const { batchSetFileMetadata, setMetadataProgress, selectedFile } = useFileStore.getState();
  batchSetFileMetadata(
    reports.flatMap(({ filePath, metadata }) => (metadata ? [{ filePath, metadata }] : [])),
  );
  const unread = reports.filter(({ metadata }) => !metadata);
  useFileStore.setState(({ metadataStatusMap }) => ({
    metadataStatusMap: metadataStatusMap.with(unread.map(({ filePath }) => [filePath, 'noData'])),
  }));
  const selected = reports.findLast(
    ({ filePath, metadata }) => metadata && filePath === selectedFile?.filePath,
  );
  if (selected) useFileStore.setState({ selectedMetadata: selected.metadata, metadataLoading: false });
  setMetadataProgress(reports.at(-1)?.progress ?? 1);
}

function takeEdits(updates: readonly EditParamsUpdate[]): void {
  // A later update of the same file counts.
  const isDeleted = new Map(updates.map(({ filePath, deleted }) => [filePath, deleted]));
  const paths = [...isDeleted.keys()];
  const deleted = paths.filter((path) => isDeleted.get(path));
  const edited = paths.filter((path) => !isDeleted.get(path));
  useFileStore.setState(({ editedFilePaths }) => ({
    editedFilePaths: withPaths(withoutPaths(editedFilePaths, deleted), edited),
  }));
}

function askForEmptyThumbnails(): void {
  window.dispatchEvent(new Event('thumbnail-refetch-empty'));
}
