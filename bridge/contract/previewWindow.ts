import type { ExportSettings } from '../../common/export/exportSettings.ts';
import type {
  PreviewFlushAnswer,
  PreviewFlushRequest,
  PreviewMode,
  PreviewSetFileMessage,
} from '../../common/shell/previewWindow.ts';
import { event, notice, request, shapedRequest, signal } from './kinds.ts';

type ExportHandOff = [filePaths: string[], settings: ExportSettings | null];

export const previewWindow = {
  openPreviewWindow: request<[filePath: string, mode: PreviewMode], void>('preview:open'),
  closePreviewWindow: request<[], void>('preview:close'),
  setPreviewFileIfOpen: request<[filePath: string], boolean>('preview:set-if-open'),
  setMainSelectionFromSecondary: request<[filePath: string], void>('selection:set-from-secondary'),
  previewIsViewerActive: request<[], boolean>('preview:is-viewer-active'),
  previewBeforeCloseDone: notice<[]>('preview:before-close-done'),
  /** The page asks its user first, about an edit that can't be saved for instance. Its window stays until it is done. */
  previewBeforeCloseAsks: notice<[]>('preview:before-close-asks'),
  previewFlushEditBeforeExport: request<[filePath: string], boolean>('preview:flush-edit-before-export'),
  previewFlushEditForExportDone: notice<[answer: PreviewFlushAnswer]>('preview:flush-edit-for-export-done'),
  exportRequestFromSecondary: shapedRequest<
    [filePaths: string[], settings?: ExportSettings | null],
    ExportHandOff,
    void
  >('export:request-from-secondary', (filePaths, settings) => [filePaths, settings ?? null]),

  onSelectionSet: event<{ filePath: string }>('selection:set'),
  onPreviewBeforeClose: signal('preview:before-close'),
  onPreviewFlushEditForExport: event<PreviewFlushRequest>('preview:flush-edit-for-export'),
  onExportEnqueueFromSecondary: event<{ filePaths: string[]; settings: ExportSettings | null }>(
    'export:enqueue-from-secondary',
  ),
  onPreviewSetFile: event<PreviewSetFileMessage>('preview:set-file'),
};
