import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { AcquisitionStatus, MetadataStatus } from '../list/index.ts';
import { PathMap } from '../pathMap.ts';
import type { Slice } from './slice.ts';

export interface ThumbnailReport {
  filePath: string;
  /** Null when no thumbnail could be made. */
  thumbPath: string | null;
  /** Whether its pixels need no turning. */
  preRotated: boolean;
}

/** What the main process has found out about files, and made of them. */
export interface FileReports {
  /** Records made from the file index alone are marked as such. */
  fileMetadataMap: PathMap<FileMetadata>;
  metadataStatusMap: PathMap<MetadataStatus>;
  acquisitionStatusMap: PathMap<AcquisitionStatus>;
  thumbPathMap: PathMap<string>;
  /** Whether the pixels of these thumbnails need no turning. */
  thumbPreRotatedMap: PathMap<boolean>;
  /** How much of the requested metadata has been read, from 0 to 1. */
  metadataProgress: number;
  /** The metadata of the selected file. */
  selectedMetadata: FileMetadata | null;
  metadataLoading: boolean;

  batchSetFileMetadata: (records: readonly { filePath: string; metadata: FileMetadata }[]) => void;
  markMetadataPending: (filePaths: readonly string[]) => void;
  markMetadataNoData: (filePath: string) => void;
  /** Clears the statuses of the given files, or of all. */
  clearMetadataStatuses: (filePaths?: readonly string[]) => void;
  setMetadataProgress: (progress: number) => void;
  setThumbnails: (reports: readonly ThumbnailReport[]) => void;
  setScrubStatus: (
    filePath: string,
    scrubStatus: AcquisitionStatus['scrubStatus'],
    scrubSourcePath?: string | null,
  ) => void;
  setSelectedMetadata: (metadata: FileMetadata | null) => void;
  setMetadataLoading: (isLoading: boolean) => void;
}

const INITIAL_ACQUISITION_STATUS: AcquisitionStatus = {
  thumbnailReady: false,
  scrubStatus: 'notApplicable',
  scrubSourcePath: null,
};

/** The status after a thumbnail was made or has failed; the same object when nothing changes. */
function withThumbnail(status: AcquisitionStatus, isMade: boolean): AcquisitionStatus {
  if (isMade ? status.thumbnailReady : status.thumbnailFailed) return status;
  const { scrubStatus, scrubSourcePath } = status;
  return { scrubStatus, scrubSourcePath, thumbnailReady: isMade, ...(!isMade && { thumbnailFailed: true }) };
}

export const fileReports: Slice<FileReports> = (set) => ({
  fileMetadataMap: new PathMap(),
  metadataStatusMap: new PathMap(),
  acquisitionStatusMap: new PathMap(),
  thumbPathMap: new PathMap(),
  thumbPreRotatedMap: new PathMap(),
  metadataProgress: 0,
  selectedMetadata: null,
  metadataLoading: false,

  batchSetFileMetadata: (records) =>
    set(({ fileMetadataMap, metadataStatusMap }) => ({
      fileMetadataMap: fileMetadataMap.with(records.map(({ filePath, metadata }) => [filePath, metadata])),
      metadataStatusMap: metadataStatusMap.without(records.map(({ filePath }) => filePath)),
    })),
  markMetadataPending: (filePaths) =>
    set(({ metadataStatusMap }) => ({
      metadataStatusMap: metadataStatusMap.with(filePaths.map((filePath) => [filePath, 'pending'])),
    })),
  markMetadataNoData: (filePath) =>
    set(({ metadataStatusMap }) => ({ metadataStatusMap: metadataStatusMap.with([[filePath, 'noData']]) })),
  clearMetadataStatuses: (filePaths) =>
    set(({ metadataStatusMap }) => ({
      metadataStatusMap: metadataStatusMap.without(filePaths ?? [...metadataStatusMap].map(([path]) => path)),
    })),
  setMetadataProgress: (metadataProgress) => set({ metadataProgress }),

  setThumbnails: (reports) =>
    set(({ acquisitionStatusMap, thumbPathMap, thumbPreRotatedMap }) => {
      // A later report of the same file counts.
      const thumbPaths = new Map(reports.map(({ filePath, thumbPath }) => [filePath, thumbPath]));
      const made: [string, string][] = [];
      const failed: string[] = [];
      for (const [filePath, thumbPath] of thumbPaths)
        if (thumbPath) made.push([filePath, thumbPath]);
        else failed.push(filePath);
      return {
        thumbPathMap: thumbPathMap.without(failed).with(made),
        thumbPreRotatedMap: thumbPreRotatedMap.with(
          reports.map(({ filePath, preRotated }) => [filePath, preRotated]),
        ),
        acquisitionStatusMap: acquisitionStatusMap.with(
          [...thumbPaths].map(([filePath, thumbPath]) => {
            const status = acquisitionStatusMap.get(filePath) ?? INITIAL_ACQUISITION_STATUS;
            return [filePath, withThumbnail(status, thumbPath !== null)];
          }),
        ),
      };
    }),
  setScrubStatus: (filePath, scrubStatus, scrubSourcePath = null) =>
    set(({ acquisitionStatusMap }) => {
      const known = acquisitionStatusMap.get(filePath) ?? INITIAL_ACQUISITION_STATUS;
      const status = { ...known, scrubStatus, scrubSourcePath };
      return { acquisitionStatusMap: acquisitionStatusMap.with([[filePath, status]]) };
    }),

  setSelectedMetadata: (selectedMetadata) => set({ selectedMetadata }),
  setMetadataLoading: (metadataLoading) => set({ metadataLoading }),
});
