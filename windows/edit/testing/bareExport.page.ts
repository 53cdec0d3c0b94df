// For benchmarks: the steps that no export of a RAW file can do without.
import { DEFAULT_EDIT } from '../../../common/edit/edit.ts';
import { sendPixels, withPixels } from '../../platform/index.ts';
import { drawingOf } from '../drawing.ts';
import { EditRenderer } from '../editRenderer.ts';
import { createJpegEncoder } from '../jpegEncoder.ts';

/** In seconds. */
export async function timeBareExport(filePath: string, savePath: string) {
  let last = performance.now();
  // Each call returns the seconds since the call before and starts the next lap, so the laps
  // adjoin and no step falls between them.
  const lap = () => {
    const start = last;
    last = performance.now();
    return (last - start) / 1000;
  };

  const decoded = await withPixels(window.vexaAPI.editmodeRaw16Generic(filePath));
  if (!decoded.ok) throw new Error(decoded.error);
  const decode = lap();
  const source = { ...decoded, kind: 'nikon-raw16' as const };
  using renderer = await EditRenderer.offscreen(source);
  const encoder = createJpegEncoder();
  await renderer.drawForJpeg(drawingOf(DEFAULT_EDIT), encoder);
  // The setup of the renderer and of the encoder counts as drawing too, since the last lap ended
  // with the decode.
  const draw = lap();
  const bytes = await encoder.encode(0.99);
  const encode = lap();
  const runId = await window.vexaAPI.exportResetOverwritePolicy();
  const picture = { runId, savePath, originalPath: filePath, data: await sendPixels(bytes) };
  await window.vexaAPI.exportSaveToPath(picture);
  // The last lap starts when encoding ends, so it holds the reset of the policy and the handing
  // over of the bytes besides the save itself.
  return { decode, draw, encode, write: lap() };
}
