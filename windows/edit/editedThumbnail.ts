import { uint8ToBase64 } from '../../common/base/bytes.ts';
import type { EditParamsRow } from '../../common/edit/editParams.ts';
import { reloadThumbnails } from '../state/index.ts';
import type { Drawing } from './drawing.ts';
import type { EditRenderer } from './editRenderer.ts';

/**
 * Replaces the thumbnail of a display path with the picture of its stored edit, and has the cards show it. The renderer
 * is the caller's, so that the edited preview can come from the same upload.
 */
export async function renderEditedThumbnail(
  renderer: Pick<EditRenderer, 'renderJpeg'>,
  drawing: Drawing,
  { filePath: displayPath, updatedAt }: Pick<EditParamsRow, 'filePath' | 'updatedAt'>,
): Promise<void> {
  const { bytes } = await renderer.renderJpeg(drawing, { maxSize: 640, jpegQuality: 0.85 });
  const saved = await window.vexaAPI.exportSaveEditedThumb(displayPath, uint8ToBase64(bytes), updatedAt);
  // A file that has no thumbnail yet has none to replace.
  if (!saved.ok) console.warn('[editState] the edited thumbnail was not saved', displayPath, saved.error);
  reloadThumbnails([displayPath]);
}
