export type PreviewMode = 'preview' | 'edit';

/** Tells the preview window what to show. */
export interface PreviewSetFileMessage {
  /** A display path. */
  filePath: string;
  /** Null follows the main window's selection and leaves the editor open or closed, as it is. */
  mode: PreviewMode | null;
}

/** Asks the preview window to save the pending edit of a file that is about to be exported. */
export interface PreviewFlushRequest {
  requestId: number;
  filePath: string;
}

/** Answers a `PreviewFlushRequest`; not `ok` when another file is shown or saving failed. */
export interface PreviewFlushAnswer extends PreviewFlushRequest {
  ok: boolean;
}

/**
 * How far a page is whose window is to close: it waits for its user, it saves, or its user has called the closing off.
 */
export type ClosingState = 'waiting' | 'saving' | 'open';
