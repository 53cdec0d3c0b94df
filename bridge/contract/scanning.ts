import type { FileEntry } from '../../common/library/mediaFile.ts';
import type { ScanCompleteEvent, ScanWarning } from '../../common/library/scan.ts';
import { event, notice, request, shapedEvent } from './kinds.ts';

const NOTHING_SCANNED: ScanCompleteEvent = { folderPaths: [], mode: 'delta' };

export const scanning = {
  selectFolder: request<[], string[] | null>('select-folder'),
  scanFolders: notice<[folderPaths: string[]]>('scan-folders'),
  scanFoldersDelta: notice<[folderPaths: string[]]>('scan-folders-delta'),
  scannerGetShowJpegSidecars: request<[], boolean>('scanner:get-show-jpeg-sidecars'),
  scannerSetShowJpegSidecars: request<[enabled: boolean], { ok: true }>('scanner:set-show-jpeg-sidecars'),

  /** Never pushed: found files come in batches. */
  onFileFound: event<FileEntry>('file-found'),
  onFilesFoundBatch: event<FileEntry[]>('files-found-batch'),
  /** Never pushed. */
  onFileRemoved: event<string>('file-removed'),
  onFilesRemovedBatch: event<string[]>('files-removed-batch'),
  onScanComplete: shapedEvent<[scan?: ScanCompleteEvent | null], [scan: ScanCompleteEvent]>(
    'scan-complete',
    (scan) => [scan ?? NOTHING_SCANNED],
  ),
  onScanWarning: event<ScanWarning>('scan-warning'),
};
