/*
 * Finds the upright size of the source, derives the output size from it, and sends a single order
 * that covers developing and saving. The picture's pixels come to this window only if its size has
 * to be found by decoding.
 */
import type { Size } from '../../../common/base/size.ts';
import { getSourceOrientationRotation90, isSideways } from '../../../common/edit/geometry.ts';
import type { ExportSaveResult, SdkEditParams } from '../../../common/export/exportFile.ts';
import {
  resolveExportHeifTargetBytes,
  resolveExportJpegQuality,
} from '../../../common/export/exportQuality.ts';
import { parsePixelSize } from '../../../common/metadata/pixelSize.ts';
import { withPixels } from '../../platform/index.ts';
import { computeExportOutputSize } from './outputSize.ts';
import type { ExportPlan } from './plan.ts';

/** An HLG NEF becomes an HDR HEIF in the camera maker's SDK, which is told the sliders and the geometry. */
export async function saveNikonHlgHeif(plan: ExportPlan, savePath: string): Promise<ExportSaveResult> {
  const { runId, sourcePath, edit, settings } = plan;
  const { params, cropRect, autoCropEnabled, pictureControl, activeDLighting, sdkNoiseReduction } = edit;
  // A stored null becomes undefined, so the level counts as not given.
  const pcApplyLevel = edit.pcApplyLevel ?? undefined;
  const editParams = { ...params, pictureControl, activeDLighting, sdkNoiseReduction, pcApplyLevel };
  const baseRotation90 = edit.baseRotationDelta90;
  const source = await uprightSizeOf(plan, editParams);
  // The byte target below depends on this size, so it must be known before the order is put
  // together.
  const { width, height } = computeExportOutputSize({ ...edit, baseRotation90 }, source, settings);
  return window.vexaAPI.exportNikonHlgHeif({
    runId,
    nefPath: sourcePath,
    savePath,
    editParams,
    geometry: {
      cropRect,
      baseRotation90,
      rotation: params.rotation,
      autoCropEnabled,
      outputWidth: width,
      outputHeight: height,
    },
    quality: resolveExportJpegQuality(settings.quality),
    targetBytes: resolveExportHeifTargetBytes(settings, width, height) ?? undefined,
  });
}

/** Decodes only when the metadata doesn't tell. */
async function uprightSizeOf({ sourcePath, metadata }: ExportPlan, editParams: SdkEditParams): Promise<Size> {
  const stored = parsePixelSize(metadata?.resolution);
  if (stored) {
    const { w, h } = stored;
    // The stored size is that of the unturned sensor picture: 6048 x 4024 with orientation 8
    // becomes 4024 x 6048.
    const isTurned = isSideways(getSourceOrientationRotation90(metadata?.orientation, w, h));
    return isTurned ? { width: h, height: w } : { width: w, height: h };
  }
  // Only the size is used of this decode. It is taken as it stands, without the swap above, and a
  // failure ends the export before anything is ordered.
  const decoded = await withPixels(window.vexaAPI.exportNikonSdkDecodeRaw16(sourcePath, editParams));
  if (!decoded.ok) throw new Error('Could not resolve source dimensions for HLG export');
  return { width: decoded.width, height: decoded.height };
}
