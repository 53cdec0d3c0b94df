import { editToDraw } from '../../common/edit/edit.ts';
import type { EditPayload } from '../../common/edit/editParams.ts';
import { applyBrushRepairToSource } from '../brush/index.ts';
import { drawingOfSavedEdit } from './drawing.ts';
import { EditRenderer, type JpegOptions } from './editRenderer.ts';
import type { JpegRenderResult } from './offscreenOutput.ts';
import type { RenderSource } from './renderSource.ts';
import { onSensor } from './source/onSensor.ts';

/** One picture of a stored edit, in a context of its own. Null when the edit's sliders can't be read. */
export async function renderEditedJpeg(
  original: RenderSource,
  sourcePath: string,
  row: EditPayload,
  options: JpegOptions = {},
): Promise<JpegRenderResult | null> {
  const drawing = drawingOfSavedEdit(row);
  if (!drawing) return null;
  const { signal } = options;
  const { source } = onSensor({ source: original }, editToDraw(row).sourceCropRect, sourcePath);
  const repairs = await applyBrushRepairToSource(source, row.cropJson, { purpose: 'preview', signal });
  using renderer = await EditRenderer.offscreen(source, { repairs, signal });
  return await renderer.renderJpeg(drawing, options);
}
