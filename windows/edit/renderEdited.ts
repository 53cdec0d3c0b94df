import { isReframedByCamera } from '../../common/edit/cameraCrop.ts';
import { editToDraw } from '../../common/edit/edit.ts';
import type { EditPayload } from '../../common/edit/editParams.ts';
import { drawingOfSavedEdit } from './drawing.ts';
import { EditRenderer, type JpegOptions } from './editRenderer.ts';
import type { JpegRenderResult } from './offscreenOutput.ts';
import type { RenderImage } from './renderSource.ts';
import { requestOfStoredEdit } from './source/decodeOrder.ts';
import { decodeOrFallBack } from './source/decodeStill.ts';
import { developStill } from './source/developStill.ts';

/**
 * One picture of a stored edit, in a context of its own. It is drawn on the `original`, unless that lacks a part of what
 * the edit may show. Null when the edit's sliders can't be read.
 */
export async function renderEditedJpeg(
  original: RenderImage,
  sourcePath: string,
  row: EditPayload,
  options: JpegOptions = {},
): Promise<JpegRenderResult | null> {
  if (!drawingOfSavedEdit(row)) return null;
  const { signal } = options;
  const edit = editToDraw(row);
  const { request, offers } = await requestOfStoredEdit(sourcePath, edit);
  signal?.throwIfAborted();
  const picture = isReframedByCamera(edit.sourceCropRect)
    ? await decodeOrFallBack(request, offers, { cancellable: signal !== undefined, signal })
    : ({ engine: 'jpg', source: original } as const);
  const developed = await developStill(picture, {
    ...request,
    cropJson: row.cropJson,
    purpose: 'preview',
    signal,
  });
  using renderer = await EditRenderer.offscreen(developed.source, { repairs: developed.repairs, signal });
  return await renderer.renderJpeg(developed.drawing, options);
}
