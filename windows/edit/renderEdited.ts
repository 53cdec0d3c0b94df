import { messageOf } from '../../common/base/errors.ts';
import { isRawRefusal, isUnsupportedNikonRaw } from '../../common/decoding/rawDecoding.ts';
import { isReframedByCamera } from '../../common/edit/cameraCrop.ts';
import { editToDraw } from '../../common/edit/edit.ts';
import type { EditPayload } from '../../common/edit/editParams.ts';
import { drawingOfSavedEdit } from './drawing.ts';
import { EditRenderer, type JpegOptions } from './editRenderer.ts';
import type { JpegRenderResult } from './offscreenOutput.ts';
import type { RenderImage } from './renderSource.ts';
import { requestOfStoredEdit } from './source/decodeOrder.ts';
import { decodeStill } from './source/decodeStill.ts';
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
  const { request } = await requestOfStoredEdit(sourcePath, edit);
  signal?.throwIfAborted();
  const onOriginal = { engine: 'jpg', source: original } as const;
  const picture = isReframedByCamera(edit.sourceCropRect)
    ? await decodeStill(request, { cancellable: true, signal }).catch((error) => {
        const reason = messageOf(error);
        if (signal?.aborted || !(isRawRefusal(reason) || isUnsupportedNikonRaw(reason))) throw error;
        return onOriginal;
      })
    : onOriginal;
  const developed = await developStill(picture, {
    ...request,
    cropJson: row.cropJson,
    purpose: 'preview',
    signal,
  });
  using renderer = await EditRenderer.offscreen(developed.source, { repairs: developed.repairs, signal });
  return await renderer.renderJpeg(developed.drawing, options);
}
