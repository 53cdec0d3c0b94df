import { uint8ToBase64 } from '../../common/base/bytes.ts';
import { reloadThumbnails } from '../state/index.ts';
import type { Drawing } from './drawing.ts';
import type { EditRenderer } from './editRenderer.ts';

/**
 * Replaces the thumbnail of a display path with its edited picture, and has the cards show it. The renderer is the
 * caller's, so that the edited preview can come from the same upload.
 */
export async function renderEditedThumbnail(
  renderer: Pick<EditRenderer, 'renderJpeg'>,
  drawing: Drawing,
  displayPath: string,
  signal?: AbortSignal,
): Promise<void> {
  const { bytes } = await renderer.renderJpeg(drawing, { maxSize: 640, jpegQuality: 0.85, signal });
  const saved = await window.vexaAPI.exportSaveEditedThumb(displayPath, uint8ToBase64(bytes));
  // A file that has no thumbnail yet has none to replace.
  if (!saved.ok) console.warn('[editState] the edited thumbnail was not saved', displayPath, saved.error);
  reloadThumbnails([displayPath]);
}
