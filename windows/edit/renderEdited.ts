import type { EditPayload } from '../../common/edit/editParams.ts';
import type { LensCorrectionProfile } from '../../common/edit/lens/profile.ts';
import { drawingOfSavedEdit } from './drawing.ts';
import { EditRenderer, type JpegOptions, type OffscreenOptions } from './editRenderer.ts';
import type { JpegRenderResult } from './offscreenOutput.ts';
import type { RenderSource } from './renderSource.ts';

export interface EditedRenderOptions extends JpegOptions, OffscreenOptions {
  lensfunProfile?: LensCorrectionProfile | null;
}

/** One picture of a stored edit, in a context of its own. Null when the edit's sliders can't be read. */
export async function renderEditedJpeg(
  source: RenderSource,
  row: EditPayload,
  options: EditedRenderOptions = {},
): Promise<JpegRenderResult | null> {
  const drawing = drawingOfSavedEdit(row);
  if (!drawing) return null;
  using renderer = await EditRenderer.offscreen(source, options);
  return await renderer.renderJpeg({ ...drawing, lensfunProfile: options.lensfunProfile }, options);
}
