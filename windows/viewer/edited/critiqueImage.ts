import { applyBrushRepairToSource } from '../../brush/index.ts';
import { renderEditedJpeg } from '../../edit/index.ts';
import { buildEditModePreviewSource, pendingOrientationOf } from '../../still/index.ts';
import type { ShownStill } from '../viewerStore.ts';
import { changesNothing } from './editedPicture.ts';

const CRITIQUE_EDGE = 2048;

/** A JPEG of the saved edit for the photo critique, which says so itself when it gets null. */
export async function renderCritiqueImage({ path, preview }: ShownStill): Promise<Uint8Array | null> {
  const source = preview && buildEditModePreviewSource(preview);
  if (!source?.src) return null;
  try {
    const row = await window.vexaAPI.editParamsGet(path);
    if (!row || (await changesNothing(row))) return null;
    const image = Object.assign(new Image(), { crossOrigin: 'anonymous', src: source.src });
    await image.decode();
    const rendered = await renderEditedJpeg(image, row, {
      maxSize: CRITIQUE_EDGE,
      sourceOrientation: pendingOrientationOf(source),
      repairs: await applyBrushRepairToSource(image, row.cropJson, { purpose: 'preview' }),
    });
    return rendered?.bytes ?? null;
  } catch (error) {
    console.warn(`[viewer] The edit of ${path} could not be drawn for a critique:`, error);
    return null;
  }
}
