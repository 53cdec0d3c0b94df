/*
 * Works out how many pixels an export gets from the crop box and the chosen resolution, scaling
 * both sides by one factor so that the proportions hold up to rounding.
 */
import type { Size } from '../../../common/base/size.ts';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { type Drawing, outputSizeOf } from '../../edit/index.ts';

const PIXEL_COUNTS = { '2mp': 2_000_000, '10mp': 10_000_000 };

/** The renderer's crop box at the chosen resolution. It is never enlarged, and never empty. */
export function computeExportOutputSize(
  drawing: Drawing,
  source: Size,
  { resolution, customPx }: Pick<ExportSettings, 'resolution' | 'customPx'>,
): Size {
  const full = scaled(outputSizeOf(drawing, source), 1);
  if (resolution === 'full') return full;
  const longer = Math.max(full.width, full.height);
  const shorter = Math.min(full.width, full.height);
  // 6000 × 4000 at '2mp' gives √(2,000,000 × 6000 / 4000) ≈ 1732, so the result is 1732 × 1155.
  const longEdge =
    resolution === 'custom' ? customPx : Math.round(Math.sqrt((PIXEL_COUNTS[resolution] * longer) / shorter));
  // The cap of 1 keeps a small crop at its own size.
  return scaled(full, Math.min(1, longEdge / longer));
}

const scaled = ({ width, height }: Size, scale: number): Size => ({
  width: Math.max(1, Math.round(width * scale)),
  height: Math.max(1, Math.round(height * scale)),
});
