import type { PreviewMode } from '../../common/shell/previewWindow.ts';

const query = () => new URLSearchParams(location.search);

/** The file is empty for a window that a workspace has opened. */
export function readInitialState(): { filePath: string; mode: PreviewMode } {
  return { filePath: query().get('file') ?? '', mode: query().get('mode') === 'edit' ? 'edit' : 'preview' };
}
