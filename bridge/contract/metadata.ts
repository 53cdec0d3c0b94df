/*
 * Declares how a window reads, refreshes and exports file metadata. `batchLoadMetadata` is a
 * notice without an answer: its results come as `onMetadataLoaded` events, and a signal without
 * data marks the end, so a window should listen before it sends.
 */
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { event, notice, request, signal } from './kinds.ts';

/**
 * The type allows null metadata with any status, so check both.
 */
export interface EmbeddedLensCorrectionRefreshResult {
  status: 'coefficients' | 'metadata_only' | 'none' | 'unsupported' | 'failed';
  metadata: FileMetadata | null;
  error?: string;
}

export interface MetadataLoadedEvent {
  filePath: string;
  metadata: FileMetadata | null;
  /** Share of the batch that is done, from 0 to 1. */
  progress: number;
}

export const metadata = {
  getMetadata: request<[filePath: string], FileMetadata | null>('get-metadata'),
  refreshEmbeddedLensCorrectionMetadata: request<[filePath: string], EmbeddedLensCorrectionRefreshResult>(
    'refresh-embedded-lens-correction-metadata',
  ),
  clearMetadataCache: request<[filePaths: string[]], void>('clear-metadata-cache'),
  exportQuilltag: request<[], { success: boolean; count: number }>('export-quilltag'),
  batchLoadMetadata: notice<[filePaths: string[]]>('batch-load-metadata'),

  onMetadataLoaded: event<MetadataLoadedEvent>('metadata-loaded'),
  onBatchMetadataComplete: signal('batch-metadata-complete'),
};
