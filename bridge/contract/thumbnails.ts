import type { NormalizedPreview, PreparedPreview } from '../../common/library/preview.ts';
import { event, notice, request, shapedEvent, shapedNotice, signal } from './kinds.ts';

interface Progress {
  current: number;
  total: number;
}

export interface ThumbnailGeneratedEvent {
  filePath: string;
  success: boolean;
  thumbPath: string | null;
  /** Whether its pixels need no turning. */
  preRotated: boolean;
}

/**
 * A video whose scrub strip is wanted. When it is the proxy of a RAW clip, the strip belongs to that clip, the owner.
 */
export interface ScrubTarget {
  filePath: string;
  durationSeconds: number;
  ownerFilePath?: string;
}

export interface ScrubGeneratedEvent {
  filePath: string;
  success: boolean;
  status: 'ready' | 'missing' | 'notApplicable';
  scrubSourcePath: string | null;
}

/** Pictures are data URLs. */
export const thumbnails = {
  getThumbnail: request<[filePath: string], string>('get-thumbnail'),
  /** An empty path while there is no thumbnail. `onThumbnailGenerated` reports it when it is ready. */
  getThumbnailPath: request<[filePath: string], { path: string; preRotated: boolean; isComing?: boolean }>(
    'get-thumbnail-path',
  ),
  getPreview: request<[filePath: string], string>('get-preview'),
  getNormalizedPreview: request<[filePath: string], NormalizedPreview>('get-normalized-preview'),
  /** The same for a window that loads the picture by its address. */
  preparePreview: request<[filePath: string], PreparedPreview>('prepare-preview'),
  getScrubStrip: request<
    [filePath: string, durationSeconds: number, ownerFilePath?: string],
    { frames: string[]; frameCount: number } | null
  >('get-scrub-strip'),

  batchGenerateThumbnails: shapedNotice<
    [filePaths: string[], retry?: boolean],
    [filePaths: string[], retry: boolean]
  >('batch-generate-thumbnails', (filePaths, retry = false) => [filePaths, retry]),
  prioritizeThumbnails: notice<[filePaths: string[]]>('prioritize-thumbnails'),
  batchPause: notice<[]>('batch-pause'),
  batchResume: notice<[]>('batch-resume'),
  regenerateThumbnails: request<[filePaths: string[]], void>('regenerate-thumbnails'),
  /** The names of the files that are in the cache folder now, whatever the library believes. */
  listThumbnailFiles: request<[], string[]>('list-thumbnail-files'),
  compressThumbnailCache: notice<[]>('compress-thumbnail-cache'),
  batchGenerateScrub: notice<[targets: ScrubTarget[]]>('batch-generate-scrub'),

  onThumbnailGenerated: event<ThumbnailGeneratedEvent>('thumbnail-generated'),
  /** From 0 to 1. */
  onThumbnailBatchProgress: event<number>('thumbnail-batch-progress'),
  onThumbnailBatchComplete: signal('thumbnail-batch-complete'),
  /** Callbacks find the path or paths in their second value. */
  onThumbnailUpdated: shapedEvent<[paths: string | string[]], [nothing: null, paths: string | string[]]>(
    'thumbnail-updated',
    (paths) => [null, paths],
  ),
  onRegenerateThumbnailsProgress: event<Progress>('regenerate-thumbnails-progress'),
  onRegenerateThumbnailsComplete: signal('regenerate-thumbnails-complete'),
  onCompressThumbnailProgress: event<Progress>('compress-thumbnail-progress'),
  onCompressThumbnailComplete: event<{ compressed: number; skipped: number }>('compress-thumbnail-complete'),
  onScrubGenerated: event<ScrubGeneratedEvent>('scrub-generated'),
  onScrubBatchProgress: event<{ completed: number; total: number }>('scrub-batch-progress'),
  onScrubBatchComplete: signal('scrub-batch-complete'),
};
