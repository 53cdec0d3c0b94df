import type { MetadataLoadedEvent } from '../../../bridge/contract/metadata.ts';
import type { FileEntry } from '../../../common/mediaFile.ts';
import { inBackground } from '../background.ts';
import { PathMap } from '../pathMap.ts';
import { onceLoaded } from '../startup/heldEvents.ts';
import type { ThumbnailReport } from '../store/fileReports.ts';
import { useFileStore } from '../store/fileStore.ts';
import { invalidateThumbnailCache, reloadThumbnails } from '../thumbnails/thumbnailUrls.ts';
import { collector } from './collector.ts';

const FOUND_FILES_MS = 150;
const THUMBNAILS_MS = 200;
const METADATA_MS = 100;

/** Keeps the store as the main process finds the library: its files, and what is made of them. Returns what ends it. */
export function followLibrary(): () => void {
  const { vexaAPI } = window;
  const { getState, setState } = useFileStore;
  const found = collector<FileEntry>(FOUND_FILES_MS, (files) => getState().addFiles(files));
  const thumbnails = collector<ThumbnailReport>(THUMBNAILS_MS, (reports) => {
    getState().setThumbnails(reports);
    reloadThumbnails(reports.map(({ filePath }) => filePath));
  });
  const metadata = collector<MetadataLoadedEvent>(METADATA_MS, takeMetadata);

  const endings = [
    vexaAPI.onFilesFoundBatch(onceLoaded((files) => found.add(...files))),
    vexaAPI.onFilesRemovedBatch(
      onceLoaded((filePaths) => {
        found.flush();
        getState().removeFiles(filePaths);
        // Another photograph may come to have the same name.
        invalidateThumbnailCache(filePaths);
      }),
    ),
    vexaAPI.onScanComplete(
      onceLoaded(({ folderPaths }) => {
        found.flush();
        getState().setScanning(false);
        getState().resolvePendingRecoveries(folderPaths);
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

    vexaAPI.onVolumeStatusChanged(
      onceLoaded(({ folderPath, isOnline }) => {
        if (!isOnline) return getState().setFilesOfflineByFolder(folderPath);
        getState().setFilesOnlineByFolder(folderPath);
        askForEmptyThumbnails();
      }),
    ),
    vexaAPI.onFolderPathUpdated(
      onceLoaded(({ oldPath, newPath }) => {
        found.flush();
        getState().moveFolder(oldPath, newPath);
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
    for (const reports of [found, thumbnails, metadata]) reports.flush();
  };
}

function takeMetadata(reports: readonly MetadataLoadedEvent[]): void {
  const { batchSetFileMetadata, markMetadataNoData, setMetadataProgress, selectedFile } =
    useFileStore.getState();
  batchSetFileMetadata(
    reports.flatMap(({ filePath, metadata }) => (metadata ? [{ filePath, metadata }] : [])),
  );
  for (const { filePath, metadata } of reports) if (!metadata) markMetadataNoData(filePath);
  const selected = reports.findLast(
    ({ filePath, metadata }) => metadata && filePath === selectedFile?.filePath,
  );
  if (selected) useFileStore.setState({ selectedMetadata: selected.metadata, metadataLoading: false });
  setMetadataProgress(reports.at(-1)?.progress ?? 1);
}

function askForEmptyThumbnails(): void {
  window.dispatchEvent(new Event('thumbnail-refetch-empty'));
}
