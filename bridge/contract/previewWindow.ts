import type { ExportSettings } from '../../common/export/exportSettings.ts';
import type {
  ClosingState,
  PreviewFlushAnswer,
  PreviewFlushRequest,
  PreviewMode,
  PreviewSetFileMessage,
} from '../../common/shell/previewWindow.ts';
import { event, notice, request, shapedRequest, signal } from './kinds.ts';

type ExportHandOff = [filePaths: string[], settings: ExportSettings | null];

export const previewWindow = {
  openPreviewWindow: request<[filePath: string, mode: PreviewMode], void>('preview:open'),
  /** Whether it is closed: its user may have it stay. */
  closePreviewWindow: request<[], boolean>('preview:close'),
  setPreviewFileIfOpen: request<[filePath: string], boolean>('preview:set-if-open'),
  setMainSelectionFromSecondary: request<[filePath: string], void>('selection:set-from-secondary'),
  previewIsViewerActive: request<[], boolean>('preview:is-viewer-active'),
  /** Closes the other window first. Answers false when the user of that one has it stay. */
  previewCloseCompanion: request<[], boolean>('preview:close-companion'),
  previewBeforeCloseDone: notice<[]>('preview:before-close-done'),
  previewBeforeCloseIs: notice<[state: ClosingState]>('preview:before-close-is'),
  previewFlushEditBeforeExport: request<[filePath: string], boolean>('preview:flush-edit-before-export'),
  previewFlushEditForExportDone: notice<[answer: PreviewFlushAnswer]>('preview:flush-edit-for-export-done'),
  exportRequestFromSecondary: shapedRequest<
    [filePaths: string[], settings?: ExportSettings | null],
    ExportHandOff,
    void
  >('export:request-from-secondary', (filePaths, settings) => [filePaths, settings ?? null]),

  onSelectionSet: event<{ filePath: string }>('selection:set'),
  /** `hasTime` is false when the system ends: then nothing is asked. */
  onPreviewBeforeClose: event<boolean>('preview:before-close'),
  onPreviewFlushEditForExport: event<PreviewFlushRequest>('preview:flush-edit-for-export'),
  onExportEnqueueFromSecondary: event<{ filePaths: string[]; settings: ExportSettings | null }>(
    'export:enqueue-from-secondary',
  ),
  onPreviewSetFile: event<PreviewSetFileMessage>('preview:set-file'),
  /** A workspace has opened the window, which has no still to show yet. */
  onPreviewOpenedEmpty: signal('preview:opened-empty'),
  onPreviewClosed: signal('preview:closed'),
};
