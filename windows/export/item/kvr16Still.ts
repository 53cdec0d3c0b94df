import type { Size } from '../../../common/base/size.ts';
import { DEFAULT_EDIT } from '../../../common/edit/edit.ts';
import type { ExportSource } from '../../../common/export/exportFile.ts';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { drawingOf, type Raw16RenderSource } from '../../edit/index.ts';
import { resolveExportSavePath } from './naming.ts';
import { type ExportItemResult, savePicture } from './savePicture.ts';

/** A 16-bit picture that is no file of the library, such as a frame of a clip. */
export interface Kvr16StillSource extends Size, Omit<ExportSource, 'sourceEngine'> {
  /** Without an extension; it may hold dots. */
  outputBaseName: string;
  /** Red, green and blue in sRGB, top row first. */
  pixelData: Uint8Array;
}

/**
 * Exports the picture without any edit. `runId` is what `exportResetOverwritePolicy` has answered for the batch. A
 * failure throws.
 */
export async function exportKvr16StillWithSettings(
  { outputBaseName, width, height, pixelData, ...origin }: Kvr16StillSource,
  settings: ExportSettings,
  runId: number,
): Promise<{ result: ExportItemResult; savePath: string }> {
  const source: Raw16RenderSource = { kind: 'nikon-raw16', width, height, pixelData, isHLG: false };
  const savePath = await resolveExportSavePath(`${outputBaseName || 'frame'}.tif`, settings);
  const picture = { source, drawing: drawingOf(DEFAULT_EDIT) };
  const result = await savePicture(picture, { ...origin, runId, savePath, sourceEngine: 'jpg' }, settings);
  return { result, savePath };
}
