// From a source and its drawing to the finished file, in a folder or in Photos.
import { messageOf } from '../../../common/base/errors.ts';
import type { Size } from '../../../common/base/size.ts';
import type { RepairPatch } from '../../../common/edit/pixelRect.ts';
import type { ExportDestination, ExportSaveResult, ExportSource } from '../../../common/export/exportFile.ts';
import {
  resolveExportHeifChromaSubsampling,
  resolveExportHeifTargetBytes,
  resolveExportJpegQuality,
  resolveExportTargetBytes,
} from '../../../common/export/exportQuality.ts';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import {
  type Drawing,
  type EditRenderer,
  getSourceSize,
  isRaw16,
  type RenderSource,
  startJpegThread,
} from '../../edit/index.ts';
import { rawFailureTexts } from '../../i18n/index.ts';
import { sendPixels } from '../../platform/index.ts';
import { withRenderer } from './keptRenderer.ts';
import { createLargeJpegEncoder, MAX_CANVAS_PIXELS } from './largeJpeg.ts';
import { computeExportOutputSize } from './outputSize.ts';
import { saveTargetSizeJpegExport } from './targetSize.ts';

/** "skipped" and "cancelled" are answers to the question about an existing file. */
export type ExportItemResult = 'done' | 'skipped' | 'cancelled';

/**
 * What is drawn stays apart from where and how it is saved, so the same picture can go through
 * either format.
 */
export interface Picture {
  source: RenderSource;
  drawing: Drawing;
  repairs?: readonly RepairPatch[];
}

type Destination = ExportDestination & ExportSource;

/** Draws the picture once, at the size and in the format of the settings. A failure throws. */
export async function savePicture(
  picture: Picture,
  destination: Destination,
  settings: ExportSettings,
): Promise<ExportItemResult> {
  // Both functions answer the same kind of save result, so cancelling, skipping, failing and the
  // import to Photos are handled once, in `finishSave`.
  const save = settings.format === 'jpg' ? saveJpeg : saveHeif;
  return finishSave(await save(picture, destination, settings), destination, settings);
}

/**
 * The picture is drawn once into the encoder, which can then be asked for bytes at several
 * qualities without another drawing.
 */
async function saveJpeg(picture: Picture, destination: Destination, settings: ExportSettings) {
  const { width, height } = outputSizeOf(picture, settings);
  // The size must be known before anything is drawn, because it decides which encoder takes the
  // pixels. `using` disposes of the encoder when the function is left, also after an error.
  using encoder = width * height > MAX_CANVAS_PIXELS ? createLargeJpegEncoder() : startJpegThread();
  await drawPicture(picture, settings, (renderer, options) =>
    renderer.drawForJpeg(picture.drawing, encoder, options),
  );
  const targetBytes = resolveExportTargetBytes(settings);
  // The search calls `encode` again and again, so the `await` must stay: without it, the encoder
  // would be disposed of while the search is still running. A target of null means that the
  // quality setting decides alone.
  if (targetBytes !== null) return await saveTargetSizeJpegExport(encoder.encode, destination, targetBytes);
  const bytes = await encoder.encode(resolveExportJpegQuality(settings.quality));
  return await window.vexaAPI.exportSaveToPath({ ...destination, data: await sendPixels(bytes) });
}

async function saveHeif(picture: Picture, destination: Destination, settings: ExportSettings) {
  // Only a 16-bit RAW source can be HLG here; a bitmap always goes out as SDR. The flag sets both
  // the renderer's output mode and the file's colour mode, and the two must agree.
  const isHlg = isRaw16(picture.source) && picture.source.isHLG;
  const { width, height, pixelData } = await drawPicture(picture, settings, (renderer, options) =>
    renderer.renderRgb16(picture.drawing, { ...options, outputMode: isHlg ? 'kvr16-hlg' : 'kvr16' }),
  );
  // Width and height come from the renderer's answer, not from the settings, so they describe the
  // pixels that are sent. The target size is worked out from them too.
  return window.vexaAPI.exportSaveKvr16Heif({
    ...destination,
    width,
    height,
    pixels: await sendPixels(pixelData),
    quality: resolveExportJpegQuality(settings.quality),
    targetBytes: resolveExportHeifTargetBytes(settings, width, height) ?? undefined,
    chromaSubsampling: resolveExportHeifChromaSubsampling(settings.format) ?? undefined,
    colorMode: isHlg ? 'hlg' : 'sdr',
  });
}

/**
 * `saveJpeg` and `drawPicture` both take the size from here, so the encoder is chosen for the same
 * size that is drawn.
 */
const outputSizeOf = ({ source, drawing }: Picture, settings: ExportSettings): Size =>
  computeExportOutputSize(drawing, getSourceSize(source), settings);

async function drawPicture<Drawn>(
  picture: Picture,
  settings: ExportSettings,
  draw: (renderer: EditRenderer, options: { forcedOutputSize: Size }) => Promise<Drawn>,
): Promise<Drawn> {
  const forcedOutputSize = outputSizeOf(picture, settings);
  try {
    // Without `await`, a rejected drawing would pass by the `catch` and reach the user without the
    // explaining text.
    return await withRenderer(picture.source, picture.repairs, (renderer) =>
      draw(renderer, { forcedOutputSize }),
    );
  } catch (error) {
    throw new Error(`${rawFailureTexts().notDrawn} (${messageOf(error)})`);
  }
}

/** Hands a written file on to Photos where the settings say so. Throws when the save or the import has failed. */
export async function finishSave(
  saved: ExportSaveResult,
  { savePath }: ExportDestination,
  { target }: ExportSettings,
): Promise<ExportItemResult> {
  // These two answers are looked at before `ok`, so that a user's choice is never reported as a
  // failure.
  if (saved.cancelled) return 'cancelled';
  if (saved.skipped) return 'skipped';
  if (!saved.ok) throw new Error(saved.error || `Failed to save ${savePath}`);
  if (target === 'photos-app') {
    // The import takes the path that the save answered. When it fails, the item counts as failed
    // although its file has been written.
    const imported = await window.vexaAPI.exportImportToPhotos(saved.path);
    if (!imported.ok) throw new Error(imported.error || 'Photos.app import failed');
  }
  return 'done';
}
