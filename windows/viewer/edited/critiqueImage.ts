import { loadPreviewPicture, renderEditedJpeg } from '../../edit/index.ts';
import type { ShownStill } from '../viewerStore.ts';
import { changesNothing } from './editedPicture.ts';

const CRITIQUE_EDGE = 2048;

/** A JPEG of the saved edit for the photo critique. Null when it can't be drawn, which the critique tells the user. */
export async function renderCritiqueImage({
  path,
  sourcePath,
  preview,
}: ShownStill): Promise<Uint8Array | null> {
  if (!preview?.src) return null;
  try {
    const row = await window.vexaAPI.editParamsGet(path);
    if (!row || (await changesNothing(row))) return null;
    const { source: image } = await loadPreviewPicture(sourcePath);
    const rendered = await renderEditedJpeg(image, sourcePath, row, { maxSize: CRITIQUE_EDGE });
    return rendered?.bytes ?? null;
  } catch (error) {
    console.warn(`[viewer] The edit of ${path} could not be drawn for a critique:`, error);
    return null;
  }
}
